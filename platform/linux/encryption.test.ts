import { randomBytes } from 'node:crypto'
import { expect, it } from 'vitest'
import { createEncryption } from './encryption'

const key = randomBytes(32)
const encryption = createEncryption(() => key)

it('gives back what it was given, and never seals it twice alike', () => {
  for (const text of ['', 'Grüße 🎉', 'x'.repeat(100_000)]) {
    expect(encryption.decrypt(encryption.encrypt(text))).toBe(text)
  }
  const nonces = Array.from({ length: 2000 }, () =>
    Buffer.from(encryption.encrypt('a').subarray(1, 13)).toString('hex'),
  )
  expect(new Set(nonces).size).toBe(nonces.length)
})

it('refuses bytes that were changed, cut off, or sealed with another key', () => {
  const sealed = encryption.encrypt('secret')
  for (let index = 0; index < sealed.length; index++) {
    const changed = Uint8Array.from(sealed)
    changed[index]! ^= 1
    expect(() => encryption.decrypt(changed)).toThrow()
  }
  expect(() => encryption.decrypt(sealed.subarray(0, 20))).toThrow()
  expect(() => createEncryption(() => randomBytes(32)).decrypt(sealed)).toThrow()
})

it('has no key of its own', () => {
  const locked = createEncryption(() => null)
  expect(locked.isAvailable()).toBe(false)
  expect(() => locked.encrypt('secret')).toThrow('not available')
})
