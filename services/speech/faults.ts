/** What goes wrong on the sockets that are opened from now on. */
export interface SpeechFaults {
  handshakeDelayMs?: number
  /** Words come while somebody speaks, but no answer to a finalize. */
  neverConfirm?: boolean
  /** Cuts the connection after so much sound. */
  dropAfterMs?: number
  error?: { code: number; message?: string; afterMs?: number }
}
