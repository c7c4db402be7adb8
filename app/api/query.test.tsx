// @vitest-environment happy-dom
import { act, renderHook, waitFor } from '@testing-library/react'
import { expect, it, vi } from 'vitest'
import type { ApiFetch } from '../../shared/backend/request'
import { HOUR_MS } from '../../shared/durations'
import { createSurroundings } from '../page.fixture'
import { useUserApps } from './account/hooks'
import { useDeleteDictionaryEntry, useDictionary } from './dictionary/hooks'
import { createQueryClient } from './query'

/**
 * No response at all, as opposed to the four below, which all answer with some status.
 */
const lost = () => Promise.reject(new TypeError('fetch failed'))
const gatewayPage = async () => new Response('<p>Bad gateway</p>', { status: 502 })
const gatewayTimeout = async () => Response.json({ message: 'Endpoint request timed out' }, { status: 504 })
const refusal = async () => Response.json({ message: 'Not now' }, { status: 400 })
const conflict = async () => Response.json({ message: 'Done already' }, { status: 409 })

// The columns are the answer to the deletion, whether the backend carried it out, and the words
// that must be shown in the end.
it.each([
  ['shows that a word is gone, though the answer was lost', lost, true, []],
  ['shows that a word is gone, though a gateway answered', gatewayPage, true, []],
  ['shows that a word is gone, though a gateway waited no longer', gatewayTimeout, true, []],
  ['shows what another device has done when the backend refuses to do it again', conflict, true, []],
  ['shows that a word is still there when the request was lost', lost, false, ['wembrik']],
  ['asks for nothing again when the backend refuses', refusal, false, ['wembrik']],
])('%s', async (_, answer, isDone, left) => {
  let words = [{ uid: 'a', from: 'wembrik', to: 'Wembrix' }]
  let readings = 0
  const apiFetch: ApiFetch = async (_, init) => {
    if (init?.method === 'GET') {
      readings++
      return Response.json({ data: words })
    }
    // Carried out before the answer is given, so that a deletion can be done although its answer
    // is lost.
    if (isDone) words = []
    return answer()
  }
  const { result } = renderHook(
    () => ({ list: useDictionary({ apiFetch, enabled: true }), remove: useDeleteDictionaryEntry() }),
    { wrapper: createSurroundings({ apiFetch } as never, createQueryClient()) },
  )
  await waitFor(() => expect(result.current.list.data).toHaveLength(1))
  // The deletion rejects in some of these cases; here only its effect on the list matters.
  await act(() => result.current.remove.mutateAsync({ uid: 'a' }).catch(() => {}) as Promise<void>)
  // Only the plain refusal proves that nothing has changed. After every other answer the list must
  // be read exactly once more.
  await waitFor(() => expect(readings).toBe(answer === refusal ? 1 : 2))
  await waitFor(() => expect(result.current.list.data?.map(({ from }) => from)).toEqual(left))
})

it('asks less and less often for what the backend refuses to say', async () => {
  vi.useFakeTimers()
  const apiFetch = vi.fn<ApiFetch>(refusal)
  const wrapper = createSurroundings({ apiFetch, token: 'ada' }, createQueryClient())
  const { unmount } = renderHook(() => useUserApps(), { wrapper })
  const asked = []
  // Counts the requests of each hour by itself; mockClear forgets the calls but keeps the refusing
  // answer.
  for (let hour = 0; hour < 3; hour++) {
    await act(() => vi.advanceTimersByTimeAsync(HOUR_MS))
    asked.push(apiFetch.mock.calls.length)
    apiFetch.mockClear()
  }
  // Eight attempts fall into the first hour, then one into each of the next two.
  expect(asked).toEqual([8, 1, 1])
  // Unmounted while the clock is still fake, so that no pending attempt is left to the real one.
  unmount()
  vi.useRealTimers()
})

it('asks soon again for what the backend refuses to say, however often that failed before its last answer', async () => {
  vi.useFakeTimers()
  const apps = async () => Response.json({ data: { currentAppId: 'mail', apps: [] } })
  const apiFetch = vi.fn<ApiFetch>(apps)
  const wrapper = createSurroundings({ apiFetch, token: 'ada' }, createQueryClient())
  const { result, unmount } = renderHook(
    () => {
      const { status, refetch } = useUserApps()
      return { status, refetch }
    },
    { wrapper },
  )
  const pass = (ms: number) => act(() => vi.advanceTimersByTimeAsync(ms))
  await pass(100)
  // Ten times a loss followed by a good answer, then one refusal: 21 steps, of which only the last
  // leaves a failure that must mend itself.
  for (const answer of [...Array(10).fill([lost, apps]).flat(), refusal]) {
    // Looks at the result of the step before: an error ahead of each good answer, and a success
    // ahead of each loss and of the refusal.
    expect(result.current.status).toBe(answer === apps ? 'error' : 'success')
    apiFetch.mockImplementation(answer)
    void result.current.refetch()
    await pass(5000)
  }
  expect(result.current.status).toBe('error')
  apiFetch.mockImplementation(apps)
  // Nobody calls refetch here. The query must ask again by itself within 15 seconds, which it
  // would not if the ten earlier losses still lengthened its pause.
  await pass(15_000)
  expect(result.current.status).toBe('success')
  unmount()
  vi.useRealTimers()
})
