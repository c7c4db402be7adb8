// @vitest-environment happy-dom
import { act, renderHook } from '@testing-library/react'
import { beforeEach, expect, it, vi } from 'vitest'
import { CLEARING_KEY, LAST_USER_EMAIL_KEY, LAST_USER_ID_KEY } from '../../api/session/local-data'
import { playCore } from '../../page.fixture'
import { useNewcomer } from './newcomer'

const noah = { id: 'noah', email: 'noah@example.com' }
const answerNewcomer = vi.fn(async () => {})
const countHistory = vi.fn()
const list = vi.fn()

beforeEach(() => {
  answerNewcomer.mockClear()
  countHistory.mockReset().mockResolvedValue({ total: 5, unsynced: 0 })
  list.mockReset().mockResolvedValue([])
  localStorage.clear()
  localStorage.setItem(LAST_USER_ID_KEY, 'ada')
  localStorage.setItem(LAST_USER_EMAIL_KEY, 'ada@example.com')
  playCore({
    auth: { getNewcomer: async () => noah, onNewcomer: () => () => {}, answerNewcomer },
    db: { countHistory },
    rescueStore: { list },
  })
})

it.each<[string, () => void]>([
  ['has everything in the account', () => {}],
  ['is the same person', () => localStorage.setItem(LAST_USER_ID_KEY, 'noah')],
  ['was nobody', () => localStorage.clear()],
  [
    'has signed out, though not all is deleted yet',
    () => {
      localStorage.setItem(CLEARING_KEY, '1')
      countHistory.mockResolvedValue({ total: 5, unsynced: 2 })
    },
  ],
])('lets somebody in at once when whoever was here %s', async (_, prepare) => {
  prepare()
  const { result } = renderHook(useNewcomer, { initialProps: null })
  await expect.poll(() => answerNewcomer.mock.calls).toEqual([['noah', true]])
  expect(result.current).toBeNull()
})

it.each<[string, () => void, object | null]>([
  ['a take', () => countHistory.mockResolvedValue({ total: 5, unsynced: 1 }), { atRisk: 1 }],
  ['a recording', () => list.mockResolvedValue([{}]), { recordings: 1 }],
  ['nobody knows what', () => countHistory.mockRejectedValue(new Error('locked')), null],
])('asks when %s would be lost, and lets nobody in who goes back', async (_, prepare, loss) => {
  prepare()
  const { result, rerender } = renderHook(useNewcomer, { initialProps: null as string | null })
  await expect.poll(() => result.current).toMatchObject({ owner: 'ada@example.com', loss })
  expect(answerNewcomer).not.toHaveBeenCalled()
  // Whoever is signed in meanwhile is still the other one.
  rerender('ada')
  expect(result.current).not.toBeNull()
  act(() => result.current!.goBack())
  expect(answerNewcomer.mock.calls).toEqual([['noah', false]])
  expect(result.current).toBeNull()
})
