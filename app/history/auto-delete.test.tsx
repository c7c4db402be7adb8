// @vitest-environment happy-dom
import { QueryClient, QueryClientProvider } from '@tanstack/react-query'
import { act, cleanup, renderHook } from '@testing-library/react'
import type { ReactNode } from 'react'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import type { Conveyor } from '../../bridge'
import { createStandAloneConveyor } from '../api/stand-alone'
import { CHECK_INTERVAL_MS, readSetting, setHistoryAutoDelete, useHistoryAutoDelete } from './auto-delete'

const session = { isAuthenticated: true, apiFetch: vi.fn(async () => new Response('', { status: 404 })) }
vi.mock('../api/session/auth', () => ({ useAuth: () => session }))

const findOld = vi.fn(async (_before: string): Promise<string[]> => [])
const deleted: string[] = []
const now = new Date('2026-03-10T12:00:00.000Z')

beforeEach(() => {
  vi.useFakeTimers({ now })
  localStorage.clear()
  deleted.length = 0
  findOld.mockReset().mockResolvedValue([])
  session.isAuthenticated = true
  const base = createStandAloneConveyor()
  window.conveyor = {
    ...base,
    db: {
      ...base.db,
      listHistoryUidsCreatedBefore: findOld,
      deleteHistory: async (uid: string) => void deleted.push(uid),
    } as unknown as Conveyor['db'],
    rescueStore: { remove: async () => {} } as unknown as Conveyor['rescueStore'],
  }
})
afterEach(() => {
  cleanup()
  vi.useRealTimers()
})

const mount = () =>
  renderHook(useHistoryAutoDelete, {
    wrapper: ({ children }: { children: ReactNode }) => (
      <QueryClientProvider client={new QueryClient()}>{children}</QueryClientProvider>
    ),
  })
const pass = (ms: number) => act(() => vi.advanceTimersByTimeAsync(ms))

it('deletes what is older than was chosen, at once and then every hour', async () => {
  mount()
  await pass(2 * CHECK_INTERVAL_MS)
  expect(findOld).not.toHaveBeenCalled()

  findOld.mockResolvedValueOnce(['old', 'older'])
  const chosenAt = Date.now()
  act(() => setHistoryAutoDelete('weekly'))
  await pass(10)
  expect(findOld).toHaveBeenCalledWith(new Date(chosenAt - 7 * 86_400_000).toISOString())
  expect(deleted).toEqual(['old', 'older'])
  await pass(CHECK_INTERVAL_MS)
  expect(findOld).toHaveBeenCalledTimes(2)

  act(() => setHistoryAutoDelete('off'))
  await pass(2 * CHECK_INTERVAL_MS)
  expect(findOld).toHaveBeenCalledTimes(2)
})

it('waits for a slow run, and tries again after a failed one', async () => {
  let fail = (_: Error) => {}
  findOld.mockImplementationOnce(() => new Promise((_, reject) => (fail = reject)))
  setHistoryAutoDelete('daily')
  mount()
  await pass(CHECK_INTERVAL_MS)
  expect(findOld).toHaveBeenCalledTimes(1)
  fail(new Error('locked'))
  await pass(CHECK_INTERVAL_MS)
  expect(findOld).toHaveBeenCalledTimes(2)
})

it('does nothing for nobody, nor for a choice that does not exist', async () => {
  localStorage.setItem('wembrix:history-auto-delete', 'yearly')
  expect(readSetting()).toBe('off')
  setHistoryAutoDelete('daily')
  session.isAuthenticated = false
  mount()
  await pass(CHECK_INTERVAL_MS)
  expect(findOld).not.toHaveBeenCalled()
})
