// @vitest-environment happy-dom
import { act, renderHook, waitFor } from '@testing-library/react'
import { expect, it } from 'vitest'
import { APP_DB_HISTORY_CHANGED_EVENT } from '../../../api/takes/changes'
import { createSurroundings, playCore } from '../../../page.fixture'
import { useUserActivity } from './queries'

/**
 * Builds a new response for each call, since the body of a response can be read only once.
 */
function answerWith(days: object[]): Response {
  const stats = { totalWordsDictated: 0, totalApps: 0 }
  const [today, rangeStart] = ['2026-01-02', '2026-01-01']
  return Response.json({ data: { days, stats, today, rangeStart, currentStreak: 0, longestStreak: 0 } })
}

it('asks with every take until there is something to show, and not again after that', async () => {
  playCore({})
  // The fetch below reads this variable when it is called, so a later assignment changes the next
  // answer.
  let days: object[] = []
  let asked = 0
  const apiFetch = async () => {
    asked++
    return answerWith(days)
  }
  const wrapper = createSurroundings({ apiFetch, token: 'user_a' })
  const { result } = renderHook(useUserActivity, { wrapper })
  await waitFor(() => expect(result.current.data?.days).toEqual([]))

  const addTake = () => window.dispatchEvent(new Event(APP_DB_HISTORY_CHANGED_EVENT))
  // The new answer has to be in place before the event, because an empty list makes the hook read
  // again at once.
  days = [{ date: '2026-01-02', sttSeconds: 2, requests: 1 }]
  addTake()
  await waitFor(() => expect(result.current.data?.days).toHaveLength(1))
  // Now a day is there, so this take only marks the data as out of date. The two requests are the
  // first reading and the one after the first take.
  addTake()
  expect(result.current.isFetching).toBe(false)
  expect(asked).toBe(2)
})

it('keeps what was read when a later reading says nothing', async () => {
  playCore({})
  let answer = answerWith([{ date: '2026-01-02', sttSeconds: 2, requests: 1 }])
  // Hands out a copy, so that the original can still be read if the same answer is asked for
  // again.
  const apiFetch = async () => answer.clone()
  const { result } = renderHook(useUserActivity, {
    wrapper: createSurroundings({ apiFetch, token: 'user_a' }),
  })
  await waitFor(() => expect(result.current.data?.days).toHaveLength(1))
  answer = Response.json({ message: 'Try later' }, { status: 500 })
  const later = await act(() => result.current.refetch())
  // The failed reading sets the error, yet the data of the last good one stays beside it.
  expect(later).toMatchObject({ isError: true, data: { days: [{ requests: 1 }] } })
})
