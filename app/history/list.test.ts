// @vitest-environment happy-dom
import { beforeEach, describe, expect, it, vi } from 'vitest'
import type { HistoryRecord, RescueReason, RescueRecordSummary } from '../../main/ipc/schemas'
import { playCore } from '../page.fixture'
import { toneNameToLabel } from './item'
import { createHistoryList } from './list'
import { storedTake } from './take.fixture'

/** Newest first; null stands for a row that can't be read. */
let rows: (HistoryRecord | null)[] = []
/**
 * Emptied before each test, unlike rows, so a test that reads a list has to set its own rows.
 */
let recordings: RescueRecordSummary[] = []
/**
 * The keys of the recordings that the list had removed.
 */
const forgotten: string[] = []
/**
 * Cuts the page first and drops unreadable rows after, so a page of 20 with one null returns 19
 * takes. The list must not take such a short page for the last one.
 */
const listHistory = vi.fn(async ({ limit = 0, skip = 0 }: { limit?: number; skip?: number }) =>
  rows.slice(skip, skip + limit).filter((row) => row !== null),
)

beforeEach(() => {
  recordings = []
  forgotten.length = 0
  playCore({
    db: {
      listHistory,
      getHistory: async (uid: string) => rows.find((row) => row?.uid === uid) ?? null,
      // Names unreadable rows as well. Of these database calls it is the only one that answers
      // differently for two null rows than for no rows.
      listHistoryUidsCreatedBefore: async () => rows.map((_, index) => `t${index}`),
    },
    rescueStore: {
      list: async () => recordings,
      remove: async ({ key }: { key: string }) => void forgotten.push(key),
    },
  })
})

/**
 * Counts minutes back from noon, so a higher number is older: 50 gives 11:10, and -1 gives 12:01.
 */
const minute = (number: number) => new Date(Date.UTC(2026, 0, 1, 12, -number)).toISOString()
/**
 * The stored words are "hello there". The default text differs from them and counts as a result,
 * while passing "hello there" makes a variant that only repeats them.
 */
const take = (number: number, styled = 'Hello there.') =>
  storedTake({
    uid: `t${number}`,
    processedTexts: [
      { toneName: 'Email', processedText: styled, appLabel: 'Notes', createdAt: minute(number) },
    ],
    createdAt: minute(number),
  })
const takes = (count: number) => Array.from({ length: count }, (_, index) => take(index))
/**
 * Without a transcriptionUid the entry goes by the id "r1". The snapshot has three words, which is
 * the rawWordCount expected below.
 */
const recording = (transcriptionUid: string | null): RescueRecordSummary => ({
  id: 'r1',
  transcriptionUid,
  createdAt: minute(0),
  updatedAt: minute(0),
  reason: 'frontend_error',
  sttSource: 'soniox',
  mimeType: 'audio/wav',
  sampleRate: 16_000,
  transcriptSnapshot: 'half a sentence',
  audioSizeBytes: 44,
  durationSeconds: 3,
})
const uids = (list: ReturnType<typeof createHistoryList>) => list.getState().items.map(({ uid }) => uid)

describe('the list of takes', () => {
  it('tells takes that can not be read from none', async () => {
    rows = [null, null]
    const list = createHistoryList(20)
    await list.refresh()
    expect(list.getState()).toMatchObject({ items: [], isLocked: true, hasFailed: false })
    rows = []
    await list.refresh()
    expect(list.getState()).toMatchObject({ items: [], isLocked: false, hasFailed: false })
  })

  it.each([
    ['a row', [3]],
    ['a whole page', Array.from({ length: 20 }, (_, index) => 20 + index)],
  ])(
    'reaches the oldest take past %s that can not be read, and keeps its length when it is read again',
    async (_, lost) => {
      rows = takes(50)
      for (const index of lost) rows[index] = null
      const list = createHistoryList(20)
      await list.refresh()
      expect(list.getState()).toMatchObject({ hasMore: true, isLoading: false })
      while (list.getState().hasMore) {
        const before = uids(list).length
        // With rows 20 to 39 unreadable, this one call has to pass over the empty page and bring
        // the ten takes behind it, or the list would not grow.
        await list.loadMore()
        expect(uids(list).length).toBeGreaterThan(before)
      }
      expect(uids(list)).toHaveLength(50 - lost.length)
      expect(uids(list).at(-1)).toBe('t49')

      const [newest] = list.getState().items
      // One minute newer than t0, so it sorts to the top. The refresh reads as far as the list had
      // reached, which is why only one entry is added.
      rows.unshift({ ...take(-1), uid: 'new' })
      await list.refresh()
      expect(uids(list)).toHaveLength(51 - lost.length)
      expect(uids(list)[0]).toBe('new')
      // Compares identity, not content: an unchanged take must stay the same object, or its
      // memoized entry would be drawn again.
      expect(list.getState().items[1]).toBe(newest)
    },
  )

  it('is read once more when the history changed meanwhile', async () => {
    rows = takes(1)
    const list = createHistoryList(20)
    const reading = list.refresh()
    rows = takes(2)
    // The first reading still waits for the recordings and has not asked for takes yet, so this
    // single answer goes to it. It sees only t0, although rows already holds two.
    listHistory.mockImplementationOnce(async () => [take(0)])
    void list.refresh()
    void list.refresh()
    // Enough to wait for both readings, since the first one ends by awaiting the repeat that the
    // two calls above asked for.
    await reading
    expect(uids(list)).toEqual(['t0', 't1'])
  })

  it('still shows what it had when it can not be read', async () => {
    rows = takes(2)
    const list = createHistoryList(20)
    await list.refresh()
    listHistory.mockRejectedValueOnce(new Error('locked'))
    await list.refresh()
    expect(list.getState()).toMatchObject({ hasFailed: true, isLoading: false })
    expect(uids(list)).toHaveLength(2)
  })
})

describe('a recording', () => {
  it('without a take is an entry of its own', async () => {
    rows = takes(1)
    recordings = [recording(null)]
    const list = createHistoryList(20)
    await list.refresh()
    expect(list.getState().items.find(({ uid }) => uid === 'r1')).toMatchObject({
      rescuePending: true,
      appName: 'Transcription recovery',
      rawWordCount: 3,
    })
  })

  it.each<[string, string, boolean, RescueReason?]>([
    ['t0', 'Hello there.', false],
    ['t0', 'hello there', true],
    ['t0', 'Hello there.', true, 'unexpected_socket_close'],
    ['t30', 'Hello there.', false],
    ['t30', 'hello there', true],
  ])('of %s, whose text is "%s", makes it pending: %s', async (uid, styled, pending, reason) => {
    rows = takes(40).map((row) => (row.uid === uid ? { ...take(Number(uid.slice(1)), styled) } : row))
    // The spaces around the uid check that it is trimmed before the take is looked up. The default
    // reason does not suggest missing words, so a take with its own text is then complete.
    recordings = [{ ...recording(` ${uid} `), ...(reason && { reason }) }]
    const list = createHistoryList(20)
    await list.refresh()
    const item = list.getState().items.find((each) => each.uid === uid)
    // t30 lies beyond the first page of 20. It is listed only if it is pending, so a missing item
    // counts as not pending.
    expect(item?.rescuePending ?? false).toBe(pending)
    if (pending) expect(item).toMatchObject({ rawTranscript: 'hello there', rescueDurationSeconds: 3 })
    expect(forgotten).toEqual(pending ? [] : [uid])
  })

  it('leaves its take in sight once that has its text, also where its page is not loaded', async () => {
    rows = takes(40)
    // No row has this uid yet, so the recording first stands as an entry of its own.
    recordings = [{ ...recording('t50'), createdAt: minute(50) }]
    const list = createHistoryList(20)
    await list.refresh()
    recordings = []
    rows = takes(60)
    // The second round shows that the list still remembers the take after the first refresh
    // without its recording.
    for (const _ of ['recovered', 'another change']) {
      await list.refresh()
      expect(uids(list)).toEqual([...takes(20), take(50)].map(({ uid }) => uid))
    }
    // Now t50 is gone from the history too, so looking it up gives null and the entry disappears.
    rows = takes(40)
    await list.refresh()
    expect(uids(list)).toHaveLength(20)
  })
})

it.each([
  [' __AUTO__ ', 'Auto'],
  ['  ', null],
  [' Email ', 'Email'],
])('calls the style "%s" %s', (name, label) => {
  expect(toneNameToLabel(name)).toBe(label)
})
