// What the tests of this folder share.

import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { onTestFinished } from 'vitest'
import type { HistoryRecord } from '../ipc/schemas'

export { createKeychain } from './testing-keychain'

/**
 * Has to be called while a test runs, since onTestFinished ties the removal of the folder to that
 * test.
 */
export function temporaryFolder(): string {
  const folder = mkdtempSync(join(tmpdir(), 'persistence-'))
  onTestFinished(() => rmSync(folder, { recursive: true, force: true }))
  return folder
}

/**
 * The uid comes from the time, so two takes of the same time share one unless `rest` gives
 * another; it is spread last and overrides any field.
 */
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
