// What the tests of this folder share.

import { createCipheriv, createDecipheriv, randomBytes } from 'node:crypto'
import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { onTestFinished } from 'vitest'
import type { Encryption } from '../../platform'
import type { HistoryRecord } from '../ipc/schemas'

export function temporaryFolder(): string {
  const folder = mkdtempSync(join(tmpdir(), 'persistence-'))
  onTestFinished(() => rmSync(folder, { recursive: true, force: true }))
  return folder
}

/** A keychain that can be locked, and whose key can be lost. */
export function createKeychain() {
  let key = randomBytes(32)
  const keychain = {
    locked: false,
    loseKey: () => {
      key = randomBytes(32)
    },
    isAvailable: () => !keychain.locked,
    encrypt(text: string) {
      const iv = randomBytes(12)
      const cipher = createCipheriv('aes-256-gcm', key, iv)
      return Buffer.concat([iv, cipher.update(text), cipher.final(), cipher.getAuthTag()])
    },
    decrypt(bytes: Uint8Array) {
      const decipher = createDecipheriv('aes-256-gcm', key, bytes.subarray(0, 12))
      decipher.setAuthTag(bytes.subarray(-16))
      return decipher.update(bytes.subarray(12, -16), undefined, 'utf8') + decipher.final('utf8')
    },
  }
  return keychain satisfies Encryption
}

export const takeAt = (createdAt: string, rest: Partial<HistoryRecord> = {}): HistoryRecord => ({
  uid: `take-${createdAt}`,
  userId: 'user_a',
  sourceType: 'transcript',
  type: 'dictate',
  rawTranscript: 'what was said',
  rawWordCount: 3,
  rawWPM: 90,
  processedWordCount: 3,
  processedWPM: 90,
  appName: 'Editor',
  packageId: 'org.editor',
  platform: 'linux',
  durationSeconds: 2,
  processedTexts: [{ toneName: 'Plain', processedText: 'What was said.', appLabel: 'Editor', createdAt }],
  createdAt,
  synced: false,
  ...rest,
})
