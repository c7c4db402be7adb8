/*
 * Carries one dictation over a WebSocket, with JSON for control and binary frames for sound. The
 * first message must hold a valid key and format; after that, sound goes to a recogniser whose
 * callbacks send tokens back. Confirmed text is sent once as final tokens, tentative text anew
 * each time. Finalize ends the recognition and is answered with a confirmation token, and later
 * sound starts another on the same socket. The byte counts last for the whole socket and give both
 * the progress and the log entries.
 */
import type { WebSocket } from 'ws'
import type { SpeechFaults } from './faults'
import { type Recognition, startRecognition } from './recognition'

/**
 * 16,000 samples a second at 2 bytes each make 32,000 bytes a second, in the one format that start
 * accepts.
 */
const BYTES_PER_MS = 32
/** So often the client hears how far the service is, even when there are no new words. */
const PROGRESS_MS = 500

interface Token {
  text: string
  is_final: boolean
}

const CONFIRMATION: Token = { text: '<fin>', is_final: true }

interface ConversationOptions {
  faults: SpeechFaults
  acceptsKey(key: string): boolean
  log(entry: Record<string, unknown>): void
}

/** One take on one socket: a start message, sound, "finalize", an empty frame. */
export function converse(socket: WebSocket, { faults, acceptsKey, log }: ConversationOptions): void {
  let started = false
  let recognition: Recognition | undefined
  /** How much of the recogniser's confirmed text has gone out as final tokens. */
  let confirmedLength = 0
  let audioBytes = 0
  let loggedBytes = 0

  function send(message: Record<string, unknown>): void {
    if (socket.readyState !== socket.OPEN) return
    socket.send(JSON.stringify({ ...message, total_audio_proc_ms: Math.round(audioBytes / BYTES_PER_MS) }))
  }

  function fail(code: number, message: string): void {
    note('error', { code })
    send({ tokens: [], error_code: code, error_message: message })
    socket.close()
  }

  /** The sound between two events is logged as one entry. */
  function note(event: string, details: Record<string, unknown> = {}): void {
    if (audioBytes > loggedBytes) log({ speech: 'audio', bytes: audioBytes - loggedBytes })
    loggedBytes = audioBytes
    log({ speech: event, ...details })
  }

  const words = (text: string, is_final: boolean): Token[] =>
    text
      .split(' ')
      .filter(Boolean)
      .map((word) => ({ text: ` ${word}`, is_final }))

  // Relies on confirmed text that only grows: after "We will" (7 characters), "We will meet"
  // yields just " meet".
  function newlyConfirmed(text: string): Token[] {
    const tokens = words(text.slice(confirmedLength), true)
    confirmedLength = text.length
    return tokens
  }

  function listen(): Recognition {
    // A new recognition counts its text from zero; the old length would cut off its first words.
    confirmedLength = 0
    return startRecognition({
      onText(confirmed, tentative) {
        const final = newlyConfirmed(confirmed)
        const end = final.length > 0 ? [{ text: '<end>', is_final: true }] : []
        send({ tokens: [...final, ...end, ...words(tentative, false)] })
        note('understood')
      },
      onEnd(text) {
        recognition = undefined
        send({ tokens: [...newlyConfirmed(text), CONFIRMATION] })
        note('confirmed')
      },
      onError: (message) => fail(503, message),
    })
  }

  function start(text: string): void {
    // The key is taken out here, so the log entry below holds only the other fields.
    const { api_key, ...wanted } = parse(text)
    note('start', wanted)
    if (typeof api_key !== 'string' || !acceptsKey(api_key))
      return fail(401, 'The key is unknown or has expired.')
    const { audio_format, sample_rate, num_channels } = wanted
    if (audio_format !== 's16le' || sample_rate !== 16_000 || num_channels !== 1)
      return fail(400, 'Only 16-bit sound at 16 kHz with one channel is understood here.')
    started = true
    recognition = listen()
  }

  function finalize(): void {
    note('finalize')
    if (faults.neverConfirm) return
    // The confirmation then comes from onEnd; without a running recognition it goes out at once.
    if (recognition) return recognition.finish()
    send({ tokens: [CONFIRMATION] })
    note('confirmed')
  }

  function hear(audio: Buffer): void {
    if (audio.length === 0) return note('end-of-audio')
    if (audioBytes === 0) log({ speech: 'hearing' })
    audioBytes += audio.length
    recognition ??= listen()
    recognition.push(audio)
    const heardMs = audioBytes / BYTES_PER_MS
    if (faults.dropAfterMs !== undefined && heardMs >= faults.dropAfterMs) return socket.terminate()
    const { error } = faults
    if (error && heardMs >= (error.afterMs ?? 0)) fail(error.code, error.message ?? '')
  }

  const progress = setInterval(() => started && !faults.neverConfirm && send({}), PROGRESS_MS)
  socket.on('message', (data: Buffer, isBinary) => {
    // After fail has begun to close the socket, frames may still arrive and must not be heard.
    if (socket.readyState !== socket.OPEN) return
    if (!started) return start(String(data))
    if (isBinary) return hear(data)
    if (parse(String(data)).type === 'finalize') finalize()
  })
  // An error event without a listener would be thrown and could end the process; the close handler
  // does the cleaning up.
  socket.on('error', () => {})
  socket.on('close', (code) => {
    clearInterval(progress)
    recognition?.cancel()
    note('close', { code })
  })
}

function parse(text: string): Record<string, unknown> {
  try {
    // Object turns null into {}, so that start can destructure whatever JSON it gets.
    return Object(JSON.parse(text))
  } catch {
    return {}
  }
}
