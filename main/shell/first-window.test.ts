import { expect, test, vi } from 'vitest'
import type { SessionCheck } from '../backend/auth/session-check'
import { createFirstWindow } from './first-window'
import { createWidgetStart } from './widget-start'

/**
 * Runs a whole start in the order open, showWidget, createDeferred, with the real widget start
 * between the mocked window and widget. Both sides get the same session check, so they cannot
 * disagree about the session.
 */
async function start(session: SessionCheck, { startHidden = true, canBeMissing = true } = {}) {
  const mainWindow = {
    createAppWindow: vi.fn(),
    showAndFocusMainWindow: vi.fn(),
    ensureMainWindowForInactiveRuntime: vi.fn(),
  }
  const widget = { isRunning: () => false, start: vi.fn() }
  const checkSession = async () => session
  const first = createFirstWindow({
    mainWindow: mainWindow as never,
    startHidden,
    canBeMissing,
    checkSession,
    showWidgetIfSessionValid: createWidgetStart({
      checkSession,
      notifyRuntimeSessionValid: () => {},
      widget,
      syncActivationPolicy: () => {},
    }),
    whenRuntimeAccountLoaded: async () => {},
  })
  first.open()
  await first.showWidget()
  first.createDeferred()
  // createDeferred returns before its window is made, so the call has to be polled for. It is
  // expected only for a hidden start whose window may be missing.
  await expect
    .poll(() => mainWindow.ensureMainWindowForInactiveRuntime)
    .toHaveBeenCalledTimes(startHidden && canBeMissing ? 1 : 0)
  return { ...mainWindow, widget }
}

test('the user sees a window at once', async () => {
  const { createAppWindow, widget } = await start(
    { status: 'valid', emailVerified: true },
    { startHidden: false },
  )
  expect(createAppWindow).toHaveBeenCalledExactlyOnceWith({ hidden: false })
  expect(widget.start).toHaveBeenCalledOnce()
})

// An unknown session may only be out of reach, so no window interrupts the user. A valid session
// with an unverified address does show it, because the user has something left to do there.
test.each([
  [{ status: 'valid', emailVerified: true }, false],
  [{ status: 'valid', emailVerified: false }, true],
  [{ status: 'invalid' }, true],
  [{ status: 'unknown' }, false],
] as const)(
  'started with the computer and a session that is %j, the window shows: %s',
  async (session, shows) => {
    const { createAppWindow, showAndFocusMainWindow } = await start(session)
    expect(createAppWindow).not.toHaveBeenCalled()
    expect(showAndFocusMainWindow).toHaveBeenCalledTimes(shows ? 1 : 0)
  },
)
