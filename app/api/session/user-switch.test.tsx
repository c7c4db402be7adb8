// @vitest-environment happy-dom
import { act, renderHook } from '@testing-library/react'
import { beforeEach, expect, it, vi } from 'vitest'
import { createSurroundings, playCore } from '../../page.fixture'
import { APP_DB_HISTORY_CHANGED_EVENT } from '../takes/changes'
import { LAST_USER_ID_KEY } from './local-data'
import { useUserSwitch } from './user-switch'

const reset = vi.fn(async () => {})
const enter = () => renderHook(() => useUserSwitch('noah'), { wrapper: createSurroundings() }).result

beforeEach(() => {
  reset.mockClear()
  localStorage.clear()
  // The clearing counts as done only when this reset succeeds, so the mock decides whether the
  // next person may enter.
  playCore({ db: { reset } })
})

it('lets somebody in once what another person left is gone', async () => {
  localStorage.setItem(LAST_USER_ID_KEY, 'ada')
  const isIn = enter()
  // The stored id is read during the first render, so Noah is kept out from the start and not only
  // once the effect has run.
  expect(isIn.current).toBe(false)
  await expect.poll(() => isIn.current).toBe(true)
  expect(reset).toHaveBeenCalledOnce()
  expect(localStorage.getItem(LAST_USER_ID_KEY)).toBe('noah')
})

it('writes down again whose takes they are when the disk did not take it', async () => {
  const isIn = enter()
  // With no earlier user there is nothing to clear, and the id is written at once.
  await expect.poll(() => localStorage.getItem(LAST_USER_ID_KEY)).toBe('noah')
  expect(isIn.current).toBe(true)
  // Plays a write that never reached the disk: storage names Ada again, while the hook still holds
  // Noah as the last user and so clears nothing.
  localStorage.setItem(LAST_USER_ID_KEY, 'ada')
  act(() => void window.dispatchEvent(new Event(APP_DB_HISTORY_CHANGED_EVENT)))
  expect(localStorage.getItem(LAST_USER_ID_KEY)).toBe('noah')
  expect(reset).not.toHaveBeenCalled()
})
