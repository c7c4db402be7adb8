import { createCipheriv, createDecipheriv, randomFillSync } from 'node:crypto'
import { createListeners } from '../listeners'
import type { Encryption } from '../system'

const ALGORITHM = 'aes-256-gcm'
const VERSION = 1
const NONCE_BYTES = 12
const TAG_BYTES = 16
/** Where the parts lie behind the version byte. */
const NONCE_AT = 1
const TAG_AT = NONCE_AT + NONCE_BYTES
const TEXT_AT = TAG_AT + TAG_BYTES

/** A key that stays locked is asked for again at most this often. */
const ASK_AGAIN_MS = 1000

/** Asking for random bytes takes as long as sealing a text: they are drawn for many nonces at once. */
const NONCES_DRAWN = 256

/** Gives each nonce once, to be used at once: a second text under the same one would give both away. */
function createNonces(): () => Uint8Array {
  const drawn = new Uint8Array(NONCES_DRAWN * NONCE_BYTES)
  let next = drawn.length
  return () => {
    if (next === drawn.length) {
      randomFillSync(drawn)
      next = 0
    }
    const start = next
    next += NONCE_BYTES
    return drawn.subarray(start, next)
  }
}

/** The key that the keychain gives. It is asked for again whenever it is missed. */
export function createKeychainKey(ask: () => Promise<string | null>) {
  const available = createListeners()
  let key: Uint8Array | null = null
  let lastAsked = Number.NEGATIVE_INFINITY

  function take(encoded: string | null): void {
    if (!encoded || key) return
    key = Buffer.from(encoded, 'base64')
    available.emit()
  }

  return {
    take,
    onAvailable: available.add,
    get(): Uint8Array | null {
      if (!key && performance.now() - lastAsked > ASK_AGAIN_MS) {
        lastAsked = performance.now()
        ask().then(take, () => {})
      }
      return key
    },
  }
}

/** A version byte, the nonce, the tag and the sealed text. The key comes from the keychain, or nothing is encrypted. */
export function createEncryption(key: () => Uint8Array | null): Omit<Encryption, 'onAvailable'> {
  const nextNonce = createNonces()

  function needKey(): Uint8Array {
    const known = key()
    if (!known) throw new Error('Encryption is not available')
    return known
  }

  return {
    isAvailable: () => key() !== null,
    encrypt(text) {
      const nonce = nextNonce()
      const cipher = createCipheriv(ALGORITHM, needKey(), nonce)
      const sealed = cipher.update(text, 'utf8')
      // Adds nothing to the text: it completes the tag.
      cipher.final()
      // `Buffer.concat` would take a tenth longer, for which every take would wait.
      const bytes = Buffer.allocUnsafe(TEXT_AT + sealed.length)
      bytes[0] = VERSION
      bytes.set(nonce, NONCE_AT)
      bytes.set(cipher.getAuthTag(), TAG_AT)
      bytes.set(sealed, TEXT_AT)
      return bytes
    },
    decrypt(bytes) {
      const decipherKey = needKey()
      if (bytes[0] !== VERSION || bytes.length < TEXT_AT) throw new Error('The text cannot be decrypted')
      const decipher = createDecipheriv(ALGORITHM, decipherKey, bytes.subarray(NONCE_AT, TAG_AT), {
        authTagLength: TAG_BYTES,
      })
      decipher.setAuthTag(bytes.subarray(TAG_AT, TEXT_AT))
      return decipher.update(bytes.subarray(TEXT_AT), undefined, 'utf8') + decipher.final('utf8')
    },
  }
}
