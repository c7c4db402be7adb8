/*
 * Registers the window handlers on an in-memory platform and calls them by channel name, as a page
 * would through the request registry. Menu, shell state and link opener are the real ones; the
 * main window is reduced to get and send, and the widget's functions are stubs. Results are read
 * from the created window, from platform.state or from the send mock.
 */
import { expect, test, vi } from 'vitest'
import { createMemoryPlatform } from '../../../platform/memory'
import { createRequests } from '../../ipc/requests'
import { createLinkOpener } from '../links'
import { createApplicationMenu } from '../menu'
import { createShellState } from '../state'
import { registerWindowHandlers } from './handlers'
import type { MainWindow } from './main-window'

/**
 * withWindow: false makes get answer null, as it is when no main window is open. runtimeActive
 * decides what dispatchWidgetCommand answers.
 */
function setUp({ withWindow = true, runtimeActive = false } = {}) {
  // The Edit menu test reads the application menu, so the platform must be able to have one.
  const platform = createMemoryPlatform({ can: { applicationMenu: true } })
  const window = withWindow
    ? platform.windows.create({ title: '', width: 1200, height: 820, frame: 'none' })
    : null
  const menu = createApplicationMenu(platform)
  menu.initApplicationMenu('Wembrix')
  const send = vi.fn()
  const requests = createRequests()
  registerWindowHandlers(requests.handle, {
    platform,
    mainWindow: { get: () => window, send } as unknown as MainWindow,
    state: createShellState(platform),
    menu,
    openLink: createLinkOpener(platform),
    sendWidgetAction: async () => {},
    dispatchWidgetCommand: () => (runtimeActive ? 'controller' : 'legacy'),
  })
  const call = (channel: string, ...args: unknown[]) => requests.call(channel, args)
  return { platform, window, send, call }
}

test('without a window, commands do nothing and questions answer zero', async () => {
  const { call } = setUp({ withWindow: false })
  await call('window-maximize-toggle')
  await call('web-zoom-in')
  // The platform's name does not depend on a window and is answered all the same.
  expect(await call('window-init')).toEqual({
    width: 0,
    height: 0,
    minimizable: false,
    maximizable: false,
    platform: 'linux',
  })
})

test('zoom moves in half steps from wherever it is', async () => {
  const { window, call } = setUp()
  // From 0 the steps lead to 0.5, 1 and 1.5, and back to 1.
  for (const channel of ['web-zoom-in', 'web-zoom-in', 'web-zoom-in', 'web-zoom-out']) await call(channel)
  expect(window?.page.getZoomLevel()).toBe(1)
  await call('web-actual-size')
  expect(window?.page.getZoomLevel()).toBe(0)
})

test('the Edit menu is there while a text field has the focus', async () => {
  const { platform, call } = setUp()
  const labels = () => platform.state.applicationMenu?.map(({ label }) => label)
  expect(labels()).toEqual(['Wembrix', 'Window'])
  await call('window-set-text-input-focused', true)
  expect(labels()).toEqual(['Wembrix', 'Edit', 'Window'])
})

test('only web and mail addresses leave the application', async () => {
  const { platform, call } = setUp()
  await call('web-open-url', 'https://example.com/a?b')
  await call('web-open-url', 'mailto:someone@example.com')
  // The last entry is no URL at all and must be refused with the same message as a scheme that is
  // not allowed.
  for (const url of ['file:///etc/passwd', 'javascript:alert(1)', 'ssh://host', 'no address']) {
    await expect(call('web-open-url', url)).rejects.toThrow('Only web and mail addresses')
  }
  // The refused addresses must not have been opened before the rejection either.
  expect(platform.state.opened).toEqual(['https://example.com/a?b', 'mailto:someone@example.com'])
})

// An active runtime takes the command itself. Only the "legacy" answer has it sent to the page,
// and then once.
test.each([
  [true, 0],
  [false, 1],
])(
  'with the runtime active: %s, a chosen style reaches the page %i times from here',
  async (runtimeActive, times) => {
    const { send, call } = setUp({ runtimeActive })
    await call('widget-set-tone', 'tone-1')
    expect(send).toHaveBeenCalledTimes(times)
  },
)
