/*
 * Gives tests the Linux encryption over a random key held in memory, with a lock they can set and
 * release.
 */
import { randomBytes } from 'node:crypto'
import type { Encryption } from '../../platform'
import { createEncryption } from '../../platform/linux/encryption'
import { createListeners } from '../../platform/listeners'

/** A keychain that can be locked, and whose key can be lost. */
export function createKeychain() {
  let key = randomBytes(32)
  const available = createListeners()
  // Looks up lock and key at each call, so both can change after the encryption is made.
  const encryption = createEncryption(() => (keychain.locked ? null : key))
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
    encrypt: encryption.encrypt,
    decrypt: encryption.decrypt,
  }
  return keychain satisfies Encryption
}
