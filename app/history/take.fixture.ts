import type { HistoryRecord } from '../../main/ipc/schemas'

/** A take as it stands in the history, with what matters to a test put in its place. */
export const storedTake = (more: Partial<HistoryRecord> = {}): HistoryRecord => ({
  uid: 't1',
  userId: 'local',
  sourceType: 'transcript',
  rawTranscript: 'hello there',
  rawWordCount: 2,
  rawWPM: 0,
  processedWordCount: 2,
  processedWPM: 0,
  appName: 'Notes',
  packageId: 'notes',
  platform: 'linux',
  durationSeconds: 1,
  processedTexts: [],
  createdAt: '2026-01-01T10:00:00Z',
  synced: false,
  ...more,
})
