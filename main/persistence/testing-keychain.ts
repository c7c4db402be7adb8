import { createCipheriv, createDecipheriv, randomBytes } from 'node:crypto'
import type { Encryption } from '../../platform'
import { createListeners } from '../../platform/listeners'

/** A keychain that can be locked, and whose key can be lost. */
export function createKeychain() {
  let key = randomBytes(32)
  const available = createListeners()
  const keychain = {
    locked: false,
    unlock() {
      keychain.locked = false
      available.emit()
    },
    loseKey: () => {
      key = randomBytes(32)
    },
    isAvailable: () => !keychain.locked,
    onAvailable: available.add,
    encrypt(text: string) {
      const iv = randomBytes(12)
      const cipher = createCipheriv('aes-256-gcm', key, iv)
      return Buffer.concat([iv, cipher.update(text), cipher.final(), cipher.getAuthTag()])
    },
    decrypt(bytes: Uint8Array) {
      if (keychain.locked) throw new Error('The keychain is locked.')
      const decipher = createDecipheriv('aes-256-gcm', key, bytes.subarray(0, 12))
      decipher.setAuthTag(bytes.subarray(-16))
      return decipher.update(bytes.subarray(12, -16), undefined, 'utf8') + decipher.final('utf8')
    },
  }
  return keychain satisfies Encryption
}
