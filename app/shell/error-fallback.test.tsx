// @vitest-environment happy-dom
import { render, screen, waitFor } from '@testing-library/react'
import { useEffect, useState } from 'react'
import { expect, it, vi } from 'vitest'
import { navigationEventFor } from '../navigation/navigation'
import { ErrorBoundary } from './error-boundary'
import { ErrorFallback } from './error-fallback'
import { useActivePage } from './main-window/active-page'

/** Draws the history until its data is there. */
function Window() {
  const { active } = useActivePage()
  const [isLoaded, setLoaded] = useState(false)
  useEffect(() => setLoaded(active === 'history'), [active])
  // By now an effect of the hook has stored "history" as the open page, so a second start would
  // fail again if nothing removed it.
  if (isLoaded) throw new Error('a take that nobody can draw')
  return active
}

it('leads past a page that always fails', async () => {
  vi.spyOn(console, 'error').mockReturnValue()
  const start = () =>
    render(
      <ErrorBoundary fallback={<ErrorFallback />}>
        <Window />
      </ErrorBoundary>,
    )
  const { unmount } = start()
  window.dispatchEvent(new Event(navigationEventFor('history')))
  await waitFor(() => screen.getByText('Wembrix ran into a problem'))
  unmount()
  // A new boundary has not failed yet, and the hook reads the store afresh. The fallback has
  // removed the stored page, so the start falls back to "dashboard", which is the text that is
  // then drawn.
  start()
  expect(screen.getByText('dashboard')).toBeTruthy()
})
