/*
 * Runs the real main window on an in-memory platform with fake timers, so that hiding, the grace
 * period and the final close can be stepped through in milliseconds. Tests act as the user, the
 * page or the runtime, then read back the window's state and what went down its page links. The
 * table further up checks the blocking rule by itself. The later tests reach that rule through the
 * timer that hiding the window starts.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import type { Capabilities } from '../../../platform'
import { createMemoryPlatform } from '../../../platform/memory'
import { createShellState } from '../state'
import { destroyBlocker } from './lifecycle'
import { createMainWindow, type MainWindowDeps } from './main-window'

beforeEach(() => {
  vi.useFakeTimers()
})
afterEach(() => {
  vi.useRealTimers()
})

/**
 * The window asks `runtime` through functions, so a test can flip a field midway and the next
 * grace check sees it. `links` gains an entry for each load of a page, the newest last. `open`
 * also reports the page as loaded; a test that needs a page still loading calls `createAppWindow`
 * itself.
 */
function setUp(can: Partial<Capabilities> = {}) {
  const platform = createMemoryPlatform({ can })
  const state = createShellState(platform)
  const runtime = { active: true, pageReady: true, busy: false }
  const links: { address: string; sent: unknown[][]; closed: boolean }[] = []
  const deps: MainWindowDeps = {
    platform,
    state,
    pages: {
      open() {
        const link = { address: `line ${links.length + 1}`, sent: [] as unknown[][], closed: false }
        links.push(link)
        const send = (...message: unknown[]) => void link.sent.push(message)
        return {
          address: link.address,
          send,
          sendUnchecked: send,
          close: () => {
            link.closed = true
          },
        }
      },
    },
    openLink: vi.fn(async () => {}),
    title: 'Wembrix',
    icon: 'icon.png',
    content: { page: 'index.html' },
    bridge: { script: '', data: { settings: {} } },
    runtime: {
      isActive: () => runtime.active,
      isPageReady: () => runtime.pageReady,
      isBusy: () => runtime.busy,
      attachWindow: vi.fn(),
    },
    isUpdateDownloading: () => false,
  }
  const mainWindow = createMainWindow(deps)
  const open = () => {
    mainWindow.createAppWindow()
    platform.pageEvents.loads()
    return mainWindow.get()!
  }
  return { platform, state, runtime, links, deps, mainWindow, open }
}

/**
 * With these values `destroyBlocker` finds no reason, so whatever a row of the table answers comes
 * from the fields it overrides.
 */
const free = {
  quitting: false,
  window: 'hidden',
  runtimeActive: true,
  pageReady: true,
  dictationBusy: false,
  rendererHolds: [],
  updateDownloading: false,
} as const

// A row with two fields pairs a reason with the one checked right after it, which pins the order:
// an inactive runtime with an unready page must answer 'runtime-inactive', not
// 'renderer-not-ready'.
test.each([
  [{}, null],
  [{ quitting: true, window: 'visible' }, 'quitting'],
  [{ window: 'minimized', runtimeActive: false }, 'window-open'],
  [{ runtimeActive: false, pageReady: false }, 'runtime-inactive'],
  [{ pageReady: false, dictationBusy: true }, 'renderer-not-ready'],
  [{ dictationBusy: true, rendererHolds: ['tour'] }, 'dictation-busy'],
  [{ rendererHolds: ['dialog'], updateDownloading: true }, 'renderer-busy'],
  [{ updateDownloading: true }, 'update-downloading'],
] as const)('a hidden window that is %j is kept for %s', (now, reason) => {
  expect(destroyBlocker({ ...free, ...now })).toBe(reason)
})

test('a closed window hides, goes when nothing needs it, and comes back as a new one in its place', () => {
  const { platform, links, mainWindow, open } = setUp()
  const window = open()
  // Differs from the 1200 by 820 a window is created with, so finding it again proves the place
  // was restored.
  const place = { x: 40, y: 60, width: 1300, height: 900 }
  window.setBounds(place)
  expect(window.isVisible()).toBe(true)

  platform.user.closesWindow()
  expect(window.isDestroyed()).toBe(false)
  expect(window.isVisible()).toBe(false)

  vi.advanceTimersByTime(15_000)
  expect(window.isDestroyed()).toBe(true)
  expect(mainWindow.get()).toBeNull()
  expect(links.every(({ closed }) => closed)).toBe(true)
  expect(mainWindow.send('history-changed')).toBe(false)

  mainWindow.showAndFocusMainWindow()
  expect(mainWindow.get()?.isVisible()).toBe(true)
  expect(mainWindow.get()?.getBounds()).toEqual(place)
})

test('what filled the screen when it was closed has its former size when it comes back as a new window', () => {
  const { platform, mainWindow, open } = setUp()
  const window = open()
  const place = { x: 40, y: 60, width: 1300, height: 900 }
  window.setBounds(place)
  // This first close stores the place. Without it there would be no earlier bounds to fall back on
  // when the window is closed while filling the screen, and the new one would keep its default
  // size.
  platform.user.closesWindow()
  mainWindow.showAndFocusMainWindow()
  window.setFullScreen(true)
  window.setBounds({ x: 0, y: 0, width: 1920, height: 1080 })
  platform.user.closesWindow()
  vi.advanceTimersByTime(15_000)

  mainWindow.showAndFocusMainWindow()
  expect(mainWindow.get()?.getBounds()).toEqual(place)
})

// Blockers are read when the timer fires, and a blocked check starts the next 15 s. The dialog
// blocks at 15 and 30 s, the inactive runtime at 45 s, and at 60 s nothing does. Lifting a hold
// closes nothing by itself.
test('a hidden window stays while something holds it and is asked again every 15 s', () => {
  const { runtime, mainWindow, open } = setUp()
  const window = open()
  mainWindow.setMainWindowCloseHolds(['dialog'])
  window.hide()
  vi.advanceTimersByTime(30_000)
  expect(window.isDestroyed()).toBe(false)

  mainWindow.setMainWindowCloseHolds([])
  runtime.active = false
  vi.advanceTimersByTime(15_000)
  expect(window.isDestroyed()).toBe(false)

  runtime.active = true
  vi.advanceTimersByTime(15_000)
  expect(window.isDestroyed()).toBe(true)
})

test('a page that holds up its end is taken down, unless the user wants the window again', () => {
  const { open } = setUp()
  const window = open()
  // Plays a page that does not let its window close, which leaves only the check 5 s after the
  // request to decide.
  const close = vi.spyOn(window, 'close').mockImplementation(() => {})
  window.hide()
  vi.advanceTimersByTime(15_000)
  expect(close).toHaveBeenCalledOnce()
  // Showing alone does not leave the 'closing' phase. The check 5 s later finds the window visible
  // and sets the phase back to 'open'; otherwise the next hide would start no timer.
  window.show()
  vi.advanceTimersByTime(5_000)
  expect(window.isDestroyed()).toBe(false)

  window.hide()
  // 15 s of grace, then 5 s after the ignored close: still hidden, the window is destroyed
  // outright.
  vi.advanceTimersByTime(20_000)
  expect(window.isDestroyed()).toBe(true)
})

test('while quitting the window closes for good', () => {
  const { platform, state, open } = setUp()
  const window = open()
  // Once a quit is requested the close handler no longer refuses, so the window goes without any
  // grace period.
  state.requestQuit()
  expect(window.isDestroyed()).toBe(true)
  expect(platform.ended).toEqual([0])
})

test('each load of the page gets a line of its own, and a reload ends the holds', () => {
  const { links, mainWindow, open } = setUp()
  const window = open()
  mainWindow.setMainWindowCloseHolds(['editing'])
  const before = links.length
  window.page.reload()
  expect(links).toHaveLength(before + 1)
  expect(links.at(-2)?.closed).toBe(true)
  expect(links.at(-1)?.closed).toBe(false)

  // The page that set 'editing' is gone after the reload. Had its hold survived, this window would
  // be kept at every check.
  window.hide()
  vi.advanceTimersByTime(15_000)
  expect(window.isDestroyed()).toBe(true)
})

test('a notification can wait for the page to listen', () => {
  const { platform, links, mainWindow } = setUp()
  mainWindow.createAppWindow()
  mainWindow.sendWhenLoaded('widget-hotkey', { action: 'toggle-recording' })
  expect(links.at(-1)?.sent).toEqual([])
  platform.pageEvents.loads()
  expect(links.at(-1)?.sent).toEqual([['widget-hotkey', { action: 'toggle-recording' }]])
})

test('a hidden page is slowed down, except while it dictates', () => {
  const { platform, runtime, mainWindow, open } = setUp()
  const window = open()
  // Needed twice: waking does nothing while the runtime is active, and the inactive runtime keeps
  // the window from being taken down at 15 and 30 s, so there is still a page to look at.
  runtime.active = false
  window.hide()
  expect(platform.page()?.backgroundThrottling).toBe(true)
  mainWindow.wakeRendererForDictation()
  expect(platform.page()?.backgroundThrottling).toBe(false)
  vi.advanceTimersByTime(30_000)
  expect(platform.page()?.backgroundThrottling).toBe(true)
})

// During the press `onFocus` blurs the window again. By 200 ms that has passed, and without a dock
// focus is not held back at all.
test('a press on the widget brings no window forward, and keeps back none that the user wants', () => {
  const focusAfterPress = (can: Partial<Capabilities>, ms: number) => {
    const { state, open } = setUp(can)
    const window = open()
    window.blur()
    state.widgetInteractionGuard()
    vi.advanceTimersByTime(ms)
    window.focus()
    return window.isFocused()
  }
  expect(focusAfterPress({ dock: true }, 0)).toBe(false)
  expect(focusAfterPress({ dock: true }, 200)).toBe(true)
  expect(focusAfterPress({ dock: false }, 0)).toBe(true)
})

test('the page stays where it is: its links go to the browser', () => {
  const { platform, deps, open } = setUp()
  open()
  // The window chains a `catch` onto the result, so the `openLink` mock has to return a promise.
  platform.pageEvents.followsLink('https://example.com/')
  expect(deps.openLink).toHaveBeenCalledExactlyOnceWith('https://example.com/')
})
