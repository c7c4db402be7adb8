// @vitest-environment happy-dom
import { renderHook, waitFor } from '@testing-library/react'
import { expect, it } from 'vitest'
import { APP_DB_HISTORY_CHANGED_EVENT } from '../../../api/takes/changes'
import { createSurroundings, playCore } from '../../../page.fixture'
import { useUserActivity } from './queries'

it('asks with every take until there is something to show, and not again after that', async () => {
  playCore({})
  let days: object[] = []
  let asked = 0
  const apiFetch = async () => {
    asked++
    const stats = { totalWordsDictated: 0, totalApps: 0 }
    const [today, rangeStart] = ['2026-01-02', '2026-01-01']
    return Response.json({ data: { days, stats, today, rangeStart, currentStreak: 0, longestStreak: 0 } })
  }
  const wrapper = createSurroundings({ apiFetch, token: 'user_a' })
  const { result } = renderHook(useUserActivity, { wrapper })
  await waitFor(() => expect(result.current.data?.days).toEqual([]))

  const addTake = () => window.dispatchEvent(new Event(APP_DB_HISTORY_CHANGED_EVENT))
  days = [{ date: '2026-01-02', sttSeconds: 2, requests: 1 }]
  addTake()
  await waitFor(() => expect(result.current.data?.days).toHaveLength(1))
  addTake()
  expect(result.current.isFetching).toBe(false)
  expect(asked).toBe(2)
})
