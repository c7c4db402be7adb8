/*
 * Builds a history record for the benches in which only the uid and the creation time vary, so
 * that differences in cost do not come from the content.
 */
import type { HistoryRecord } from '../main/ipc/schemas'

/**
 * The space at the end keeps the repetitions apart.
 */
const WORDS = 'people say a few sentences at a time and expect to find every one of them again '.repeat(5)

/** A take of usual length, as the history keeps it. */
export const dictatedTake = (uid: string, createdAt: string): HistoryRecord => ({
  uid,
  userId: 'local',
  sourceType: 'transcript',
  type: 'dictate',
  rawTranscript: WORDS,
  rawWordCount: 80,
  rawWPM: 120,
  processedWordCount: 80,
  processedWPM: 120,
  appName: 'Editor',
  packageId: 'org.editor',
  platform: 'linux',
  durationSeconds: 40,
  processedTexts: [{ toneName: 'Plain', processedText: WORDS, appLabel: 'Editor', createdAt }],
  createdAt,
  synced: false,
})
