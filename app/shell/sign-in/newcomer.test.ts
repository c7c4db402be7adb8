// @vitest-environment happy-dom
import { act, cleanup, renderHook } from '@testing-library/react'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { createNewcomers } from '../../../main/backend/auth/newcomers'
import { CLEARING_KEY, LAST_USER_EMAIL_KEY, LAST_USER_ID_KEY } from '../../api/session/local-data'
import { playCore } from '../../page.fixture'
import { useNewcomer } from './newcomer'

const noah = { id: 'noah', email: 'noah@example.com' }
const countHistory = vi.fn()
const list = vi.fn()
let newcomers: ReturnType<typeof createNewcomers>
/**
 * Settles when the question about Noah is decided: true lets him in, false turns him away.
 */
let noahIsIn: Promise<boolean>

beforeEach(() => {
  // By default all five takes are synced and no recordings are left, so nothing would be lost.
  countHistory.mockReset().mockResolvedValue({ total: 5, unsynced: 0 })
  list.mockReset().mockResolvedValue([])
  localStorage.clear()
  localStorage.setItem(LAST_USER_ID_KEY, 'ada')
  localStorage.setItem(LAST_USER_EMAIL_KEY, 'ada@example.com')
  newcomers = createNewcomers()
  // Noah is waiting before any hook is rendered. The hook must therefore ask for him when it
  // starts and cannot rely on being told of his arrival.
  noahIsIn = newcomers.admit(noah)
  // The real newcomers object stands behind the played core, so the tests cover both sides of the
  // exchange.
  playCore({
    auth: {
      getNewcomer: async () => newcomers.get(),
      onNewcomer: newcomers.onCame,
      answerNewcomer: async (id: string, isWelcome: boolean) => newcomers.answer(id, isWelcome),
    },
    db: { countHistory },
    rescueStore: { list },
  })
})
afterEach(cleanup)

it.each<[string, () => void]>([
  ['has everything in the account', () => {}],
  ['is the same person', () => localStorage.setItem(LAST_USER_ID_KEY, 'noah')],
  ['was nobody', () => localStorage.clear()],
  [
    'has signed out, though not all is deleted yet',
    () => {
      // The two unsynced takes would normally raise the question. The mark shows that their owner
      // chose to sign out, so nobody is asked.
      localStorage.setItem(CLEARING_KEY, '1')
      countHistory.mockResolvedValue({ total: 5, unsynced: 2 })
    },
  ],
])('lets somebody in at once when whoever was here %s', async (_, prepare) => {
  prepare()
  const { result } = renderHook(useNewcomer)
  expect(await noahIsIn).toBe(true)
  expect(result.current).toBeNull()
})

// When counting fails the loss is null, and the question is still asked: not knowing is treated as
// a possible loss.
it.each<[string, () => void, object | null]>([
  ['a take', () => countHistory.mockResolvedValue({ total: 5, unsynced: 1 }), { atRisk: 1 }],
  ['a recording', () => list.mockResolvedValue([{}]), { recordings: 1 }],
  ['nobody knows what', () => countHistory.mockRejectedValue(new Error('locked')), null],
])('asks when %s would be lost, and lets nobody in who goes back', async (_, prepare, loss) => {
  prepare()
  const { result } = renderHook(useNewcomer)
  await expect.poll(() => result.current).toMatchObject({ owner: 'ada@example.com', loss })
  // Showing the question decides nothing, so Noah is still waiting until somebody answers.
  expect(newcomers.get()).toEqual(noah)
  act(() => result.current!.goBack())
  expect(result.current).toBeNull()
  expect(await noahIsIn).toBe(false)
})

it('is done with a question once it is answered, also when the answer comes too late', async () => {
  list.mockResolvedValue([{}])
  const { result } = renderHook(useNewcomer)
  await expect.poll(() => result.current).not.toBeNull()
  const late = result.current!
  // Eve's arrival takes the place of Noah's, whose promise ends with false.
  const eveIsIn = newcomers.admit({ id: 'eve' })
  // This answer belongs to the question about Noah. It must neither let him in nor count as an
  // answer for Eve, whose question appears untouched.
  act(late.goOn)
  await expect.poll(() => result.current).toMatchObject({ newcomer: { id: 'eve' }, isGoingOn: false })
  expect(await noahIsIn).toBe(false)

  act(result.current!.goOn)
  // The question stays up, marked as going on, until the core has taken the answer.
  expect(result.current).toMatchObject({ isGoingOn: true })
  expect(await eveIsIn).toBe(true)
  await expect.poll(() => result.current).toBeNull()
})
