/*
 * Checks who acts on a widget command when the runtime is active, inactive, or inactive with no
 * window open. Each test builds its own delivery on mocks, sends a command and looks at which
 * mocks were called.
 */
import { expect, test, vi } from 'vitest'
import { createCommandDelivery } from './command-delivery'

function setUp({ active = false, window = true } = {}) {
  const deps = {
    dispatchWidgetCommand: vi.fn(() => (active ? 'controller' : 'legacy') as 'controller' | 'legacy'),
    mainWindow: {
      get: () => (window ? {} : null) as never,
      wakeRendererForDictation: vi.fn(),
      sendWhenLoaded: vi.fn(),
    },
    showWidgetIfSessionValid: vi.fn(async () => ({ shown: true, reason: 'shown' }) as const),
  }
  // The mocks returned here are the same ones the delivery calls, so a test can take functions and
  // spies from one flat object.
  return { ...deps, ...deps.mainWindow, ...createCommandDelivery(deps) }
}

test('while the runtime is inactive the page acts on a gesture, kept awake for it', async () => {
  const { sendWidgetAction, sendWhenLoaded, wakeRendererForDictation } = setUp()
  await sendWidgetAction('toggle-recording')
  expect(wakeRendererForDictation).toHaveBeenCalledOnce()
  expect(sendWhenLoaded).toHaveBeenCalledExactlyOnceWith('widget-hotkey', {
    action: 'toggle-recording',
    source: 'global_hotkey',
  })
})

test('the active runtime acts on it alone', async () => {
  const { sendWidgetAction, sendWidgetHotkey, sendWhenLoaded } = setUp({ active: true })
  await sendWidgetAction('toggle-recording')
  sendWidgetHotkey({ action: 'open-styles' })
  expect(sendWhenLoaded).not.toHaveBeenCalled()
})

// The mocked widget start opens no window, so the lookup that follows it still finds none and the
// action is dropped without reaching a page.
test('with nobody there an action at least brings up the widget', async () => {
  const { sendWidgetAction, showWidgetIfSessionValid, sendWhenLoaded } = setUp({ window: false })
  await sendWidgetAction('toggle-recording', 'tray')
  expect(showWidgetIfSessionValid).toHaveBeenCalledOnce()
  expect(sendWhenLoaded).not.toHaveBeenCalled()
})
