import type { Encryption } from '../../../platform'

export const ENCRYPTED_PREFIX = 'enc:v1:'

export type HistoryCrypto = ReturnType<typeof createHistoryCrypto>

/** Turns the text fields of history into their stored form and back. */
export function createHistoryCrypto(encryption: Encryption) {
  function encrypt(text: string): string {
    const { buffer, byteOffset, length } = encryption.encrypt(text)
    return ENCRYPTED_PREFIX + Buffer.from(buffer, byteOffset, length).toString('base64')
  }

  /** Without a keychain the text is stored plain, until there is one. */
  function protect(text: string): string {
    if (encryption.isAvailable()) return encrypt(text)
    // Plain text that looks encrypted could never be read again: a blank in front tells them apart.
    return text.startsWith(ENCRYPTED_PREFIX) ? ` ${text}` : text
  }

  /** Null for a text that can't be read. */
  function reveal(stored: string): string | null {
    if (!stored.startsWith(ENCRYPTED_PREFIX)) return stored
    try {
      return encryption.decrypt(Buffer.from(stored.slice(ENCRYPTED_PREFIX.length), 'base64'))
    } catch {
      return null
    }
  }

  /** For a stored value that may be encrypted already. */
  const protectStored = (stored: string | null) =>
    stored === null || stored.startsWith(ENCRYPTED_PREFIX) ? stored : encrypt(stored)

  return { isAvailable: () => encryption.isAvailable(), protect, reveal, protectStored }
}
