/*
 * Runs the runtime's database layer on real persistence in a temporary folder, and checks what
 * ends up in the history and who is told of it. The clock is fixed and its timers are collected in
 * a list, so a retry runs when a test calls passTime. Failures are made in the database itself, by
 * refusing writes or dropping tables.
 */
import { expect, test, vi } from 'vitest'
import { createPersistence } from '../../persistence'
import { createKeychain, temporaryFolder } from '../../persistence/testing'
import { createRuntimeDb } from './runtime-db'

function setUp() {
  const timers: (() => void)[] = []
  const clock = {
    now: () => Date.parse('2025-03-01T10:00:00.000Z'),
    setTimeout: (run: () => void) => timers.push(run),
  }
  const persistence = createPersistence({ folder: temporaryFolder(), encryption: createKeychain(), clock })
  const broadcastHistoryChanged = vi.fn()
  const log = vi.fn()
  return {
    ...persistence,
    broadcastHistoryChanged,
    log,
    passTime() {
      // Taking the list out first means that a timer set during this run waits for the next
      // passTime.
      for (const run of timers.splice(0)) run()
    },
    db: createRuntimeDb({
      ...persistence,
      // Any uid but 'deleted' still has its recording, which decides whether a failed take may be
      // stored later.
      hasRecording: (uid) => uid !== 'deleted',
      clock,
      broadcastHistoryChanged,
      log,
    }),
  }
}

/**
 * The double space and the [INAUDIBLE] mark are there to be removed; ten words remain to be
 * counted.
 */
const entry = {
  uid: 'take-1',
  originalTranscript: 'one two  three four five six seven eight nine [INAUDIBLE] ten',
  cleanedTranscript: 'One to ten.',
  tone: 'Plain',
  appLabel: 'Mail',
}
/**
 * Ten words in 4 seconds make 10 / 4 × 60 = 150 words a minute.
 */
const meta = { userId: 'user_a', appName: 'Mail', packageId: '', platform: 'linux', durationSeconds: 4 }

test('a take is stored with its words counted, and every window hears of it', async () => {
  const { db, history, broadcastHistoryChanged } = setUp()
  expect(await db.saveNewTranscription(entry, meta)).toBe('take-1')
  expect(history.getHistoryRecord('take-1')).toMatchObject({
    rawTranscript: 'one two three four five six seven eight nine ten',
    rawWordCount: 10,
    rawWPM: 150,
    processedWordCount: 3,
    sourceType: 'transcript',
    createdAt: '2025-03-01T10:00:00.000Z',
    synced: false,
  })
  // An empty uid is rejected before any broadcast, so the count below stays at one.
  await expect(db.saveNewTranscription({ ...entry, uid: '' }, meta)).rejects.toThrow()
  expect(broadcastHistoryChanged).toHaveBeenCalledTimes(1)
})

test('a take is known for the text of its recording, should nobody be left to delete that', async () => {
  const { db, history } = setUp()
  await db.saveNewTranscription({ ...entry, recordingUid: 'local-1' }, meta)
  // The row has the uid take-1 but is also found by the uid of its recording.
  expect(history.getPresentUid('local-1')).toBe('take-1')
})

test('takes that found no room on the disk are stored once there is some, unless they were deleted', async () => {
  const { db, history, database, passTime } = setUp()
  const save = (uid: string, recordingUid: string) =>
    db.saveNewTranscription({ ...entry, uid, recordingUid }, meta)
  const isThere = (uid: string) => history.getHistoryRecord(uid) !== null
  // With query_only on, SQLite refuses writes, which has the effect of a full disk.
  database.getDatabase().pragma('query_only = ON')
  await expect(save('take-1', 'local-1')).rejects.toThrow()
  await expect(save('take-2', 'local-2')).rejects.toThrow()
  await expect(save('take-3', 'deleted')).rejects.toThrow()
  // This retry fails as well, so the takes must remain queued for the next one.
  passTime()
  database.getDatabase().pragma('query_only = OFF')
  passTime()
  // The third take has lost its recording, which counts as deleted by the user, so it isn't
  // brought back.
  expect(['take-1', 'take-2', 'take-3'].map(isThere)).toEqual([true, true, false])
})

test('a selection keeps its spacing, in its row and in later versions', async () => {
  const { db, history, broadcastHistoryChanged } = setUp()
  // Inner spaces and blank lines must survive; the ends alone are trimmed.
  const selection = { ...entry, sourceType: 'selected_text' as const, originalTranscript: ' a  b\n\n\n\nc ' }
  // A duration of zero must give a rate of 0, not a division by zero.
  await db.saveNewTranscription(selection, { ...meta, durationSeconds: 0 })
  await db.appendToneVariant('take-1', 'Formal', ' d  e ', 'Mail')
  // A blank text adds no version, and an unknown uid below is passed over without an error. That
  // leaves two broadcasts: the save and the first variant.
  await db.appendToneVariant('take-1', 'Formal', ' ', 'Mail')
  await db.appendToneVariant('missing', 'Formal', 'text', 'Mail')
  const row = history.getHistoryRecord('take-1')
  expect(row).toMatchObject({ rawTranscript: 'a  b\n\n\n\nc', rawWPM: 0, processedWPM: 0 })
  expect(row?.processedTexts.map(({ processedText }) => processedText)).toEqual(['One to ten.', 'd  e'])
  expect(broadcastHistoryChanged).toHaveBeenCalledTimes(2)
})

test('a broken database costs the memory of styles, never the take', async () => {
  const { db, database, log } = setUp()
  database.getDatabase().exec('DROP TABLE tone_usage; DROP TABLE tone_widget_selection')
  // Reads hand back an empty result with the error beside it, so the caller can carry on.
  expect(await db.getToneUsage('user_a', null)).toEqual({ records: [], error: expect.any(Error) })
  expect(await db.getWidgetToneSelection('user_a', null)).toEqual({ record: null, error: expect.any(Error) })
  // The writes must resolve although their tables are gone; a rejection would fail the test here.
  await db.recordToneUsage('user_a', null, 'tone', { appPackageName: null })
  await db.setWidgetToneSelection('user_a', null, 'tone')
  expect(log).toHaveBeenCalledTimes(2)
})
