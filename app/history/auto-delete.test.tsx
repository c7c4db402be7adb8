// @vitest-environment happy-dom
import { QueryClient, QueryClientProvider } from '@tanstack/react-query'
import { act, cleanup, renderHook } from '@testing-library/react'
import type { ReactNode } from 'react'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { showErrorToast } from '../components/ui/toasts'
import { replaceRescueInFlightUids, replaceUnansweredUids } from '../dictation/rescue-in-flight'
import { playCore } from '../page.fixture'
import {
  CHECK_INTERVAL_MS,
  countTakesThatGo,
  readSetting,
  setHistoryAutoDelete,
  useHistoryAutoDelete,
} from './auto-delete'

/**
 * What the backend answers to each request. With 404 a take is still deleted on this device, with
 * 500 it is kept.
 */
let status = 404
const rightTime = () => new Date().toUTCString()
/**
 * Fills the date header of the answers. By default it follows the fake clock, so backend and
 * device agree until a test replaces it.
 */
let tellTime = rightTime
const session = {
  isAuthenticated: true,
  apiFetch: async () => new Response('', { status, headers: { date: tellTime() } }),
}
vi.mock('../components/ui/toasts')
vi.mock('../api/session/auth', () => ({ useAuth: () => session }))

let recordings: { id: string; transcriptionUid: string | null; createdAt: string }[] = []
/**
 * Stands in for the search in the history. Its argument is the cutoff as an ISO time, which the
 * tests check.
 */
const findOld = vi.fn(async (_before: string): Promise<string[]> => [])
const deleted: string[] = []
/**
 * Keys removed from the rescue store, while the list above holds uids removed from the history.
 */
const forgotten: string[] = []
/**
 * Noon, so the daily cutoff lies at 2026-03-09T12:00Z.
 */
const now = new Date('2026-03-10T12:00:00.000Z')

beforeEach(() => {
  vi.useFakeTimers({ now })
  localStorage.clear()
  deleted.length = 0
  forgotten.length = 0
  recordings = []
  status = 404
  tellTime = rightTime
  // The reset also drops one-time answers that an earlier test left unused.
  findOld.mockReset().mockResolvedValue([])
  session.isAuthenticated = true
  playCore({
    db: {
      listHistoryUidsCreatedBefore: findOld,
      deleteHistory: async (uid: string) => void deleted.push(uid),
    },
    rescueStore: {
      list: async () => recordings,
      remove: async ({ key }: { key: string }) => void forgotten.push(key),
    },
  })
})
afterEach(() => {
  // Unmounts while the fake timers are still in place, so the hook clears its timers on the clock
  // that made them.
  cleanup()
  vi.useRealTimers()
})

/**
 * Each mount gets an empty cache unless a test passes one with mutations in it.
 */
const mount = (cache = new QueryClient()) =>
  renderHook(useHistoryAutoDelete, {
    wrapper: ({ children }: { children: ReactNode }) => (
      <QueryClientProvider client={cache}>{children}</QueryClientProvider>
    ),
  })
/**
 * The async variant lets promises settle between timers, and act applies the state changes they
 * cause.
 */
const pass = (ms: number) => act(() => vi.advanceTimersByTimeAsync(ms))

it('deletes what is older than was chosen, at once and then every hour', async () => {
  mount()
  // Nothing has been chosen yet, which counts as off, so two whole intervals pass without a
  // search.
  await pass(2 * CHECK_INTERVAL_MS)
  expect(findOld).not.toHaveBeenCalled()

  findOld.mockResolvedValueOnce(['old', 'older'])
  const chosenAt = Date.now()
  act(() => setHistoryAutoDelete('weekly'))
  await pass(10)
  // A week is 7 × 86,400,000 = 604,800,000 ms before the moment of choosing.
  expect(findOld).toHaveBeenCalledWith(new Date(chosenAt - 7 * 86_400_000).toISOString())
  expect(deleted).toEqual(['old', 'older'])
  await pass(CHECK_INTERVAL_MS)
  expect(findOld).toHaveBeenCalledTimes(2)

  act(() => setHistoryAutoDelete('off'))
  await pass(2 * CHECK_INTERVAL_MS)
  expect(findOld).toHaveBeenCalledTimes(2)
})

it('deletes old recordings that never became text, but none whose text is awaited', async () => {
  // One minute before the daily cutoff, while the recording 'new' lies one minute after it.
  const createdAt = '2026-03-09T11:59:00.000Z'
  recordings = [
    { id: 'new', transcriptionUid: null, createdAt: '2026-03-09T12:01:00.000Z' },
    { id: 'r1', transcriptionUid: 'old', createdAt },
    ...['lost', 'spoken', 'recovered'].map((id) => ({ id, transcriptionUid: null, createdAt })),
  ]
  findOld.mockResolvedValue(['old'])
  replaceRescueInFlightUids(['spoken'])
  replaceUnansweredUids(['lost'])
  const cache = new QueryClient()
  // Puts a recovery of the take 'recovered' into the cache under the key of the history's
  // reprocessing.
  const recovery = { mutationKey: ['history', 'reprocess'], mutationFn: async () => {} }
  await cache
    .getMutationCache()
    .build(cache, recovery)
    .execute({ item: { uid: 'recovered' } })
  // Recording r1 belongs to the take 'old' and is counted once with it. With 'lost', 'spoken' and
  // 'recovered' that makes 4, so the count includes those that the first run still spares.
  expect(await countTakesThatGo('daily')).toBe(4)
  setHistoryAutoDelete('daily')
  mount(cache)
  await pass(10)
  // A recording with a take goes by the uid of that take, one without by its own id.
  expect(forgotten).toEqual(['old', 'lost'])

  replaceRescueInFlightUids([])
  replaceUnansweredUids([])
  await pass(CHECK_INTERVAL_MS)
  expect(forgotten).toEqual(expect.arrayContaining(['spoken', 'recovered']))
})

// In the first case the backend says 10 January while the device says 10 March, so the cutoff is
// counted from January. In the second the date can't be read: the search uses the device's time,
// but what it finds stays.
it.each([
  ['the clock runs ahead', 'Sat, 10 Jan 2026 12:00:00 GMT', '2026-01-09T12:00:00.000Z'],
  ['nobody can tell whether the clock is right', '', '2026-03-09T12:00:00.000Z'],
])('deletes no new takes when %s', async (_, told, lastAsked) => {
  tellTime = () => told
  // ISO times sort as text, so a plain comparison tells the two cutoffs apart.
  findOld.mockImplementation(async (before) => (before > '2026-02-01' ? ['new'] : []))
  recordings = [{ id: 'new too', transcriptionUid: null, createdAt: '2026-02-01T00:00:00.000Z' }]
  setHistoryAutoDelete('daily')
  mount()
  await pass(10)
  expect(findOld).toHaveBeenLastCalledWith(lastAsked)
  expect(deleted).toEqual([])
})

it('keeps all of a take that the backend could not delete, and says so to whoever wanted that', async () => {
  findOld.mockResolvedValue(['old'])
  status = 500
  setHistoryAutoDelete('daily')
  mount()
  await pass(10)
  // This run came from mounting, not from a choice, so its failure stays silent.
  expect(showErrorToast).not.toHaveBeenCalled()
  act(() => setHistoryAutoDelete('weekly'))
  // Covers the run started by the choice and the hourly one after it. Both fail, but only the
  // first shows a toast.
  await pass(CHECK_INTERVAL_MS)
  expect([deleted, forgotten]).toEqual([[], []])
  expect(showErrorToast).toHaveBeenCalledTimes(1)
  status = 404
  await pass(CHECK_INTERVAL_MS)
  expect([deleted, forgotten]).toEqual([['old'], ['old']])
})

it('stops at once for whoever wants to keep their takes after all', async () => {
  findOld.mockResolvedValue(['old', 'older'])
  // Replaces the core from beforeEach, so that the setting can change in the middle of a run.
  playCore({
    db: {
      listHistoryUidsCreatedBefore: findOld,
      async deleteHistory(uid: string) {
        deleted.push(uid)
        setHistoryAutoDelete('off')
      },
    },
    rescueStore: { list: async () => [], remove: async () => {} },
  })
  setHistoryAutoDelete('daily')
  mount()
  await pass(CHECK_INTERVAL_MS)
  // 'older' was already found, yet it stays: the setting counts between two deletions too.
  expect(deleted).toEqual(['old'])
})

it('deletes at once what a new choice says, also while it is still at work for the last one', async () => {
  findOld.mockResolvedValueOnce(['old', 'older']).mockResolvedValue(['older', 'new'])
  playCore({
    db: {
      listHistoryUidsCreatedBefore: findOld,
      async deleteHistory(uid: string) {
        deleted.push(uid)
        // Makes the new choice while the first deletion is still waiting out its 100 ms.
        if (uid === 'old') setHistoryAutoDelete('daily')
        await new Promise((done) => setTimeout(done, 100))
      },
    },
    rescueStore: { list: async () => [], remove: async () => {} },
  })
  setHistoryAutoDelete('weekly')
  mount()
  await pass(1000)
  // 'older' is in both search results but deleted once, so the first run doesn't go on with its
  // old list.
  expect(deleted).toEqual(['old', 'older', 'new'])
})

it('waits for a slow run, and tries again after a failed one', async () => {
  // Replaced by the reject function of the pending search, which lets the test decide when the
  // slow run fails.
  let fail = (_: Error) => {}
  findOld.mockImplementationOnce(() => new Promise((_, reject) => (fail = reject)))
  setHistoryAutoDelete('daily')
  mount()
  await pass(CHECK_INTERVAL_MS)
  // The hourly check comes due while the first search is pending, and starts no second one.
  expect(findOld).toHaveBeenCalledTimes(1)
  fail(new Error('locked'))
  await pass(CHECK_INTERVAL_MS)
  expect(findOld).toHaveBeenCalledTimes(2)
})

it('does nothing for nobody, nor for a choice that does not exist', async () => {
  // Written past the setter, as a stored value need not be one of the choices. It is read as
  // 'off'.
  localStorage.setItem('wembrix:history-auto-delete', 'yearly')
  expect(readSetting()).toBe('off')
  setHistoryAutoDelete('daily')
  session.isAuthenticated = false
  mount()
  await pass(CHECK_INTERVAL_MS)
  expect(findOld).not.toHaveBeenCalled()
})
