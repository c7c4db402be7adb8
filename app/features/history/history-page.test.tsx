// @vitest-environment happy-dom
import { act, fireEvent, render, screen } from '@testing-library/react'
import { afterEach, it, vi } from 'vitest'
import { storedTake } from '../../history/take.fixture'
import { createSurroundings, playCore } from '../../page.fixture'
import { HistoryPage } from './history-page'

afterEach(() => {
  vi.useRealTimers()
})

it('names the days anew for whoever comes back to it on the next one', async () => {
  vi.useFakeTimers({ now: new Date(2026, 2, 10, 23, 50) })
  const takes = [storedTake({ createdAt: new Date().toISOString() })]
  playCore({ db: { listHistory: async ({ skip }: { skip: number }) => takes.slice(skip) } })
  render(<HistoryPage />, { wrapper: createSurroundings() })
  await act(() => vi.advanceTimersByTimeAsync(10))
  screen.getByText('Today')

  vi.setSystemTime(new Date(2026, 2, 11, 8))
  fireEvent.focus(window)
  await act(() => vi.advanceTimersByTimeAsync(10))
  screen.getByText('Yesterday')
})
