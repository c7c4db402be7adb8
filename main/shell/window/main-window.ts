import type { AppWindow, PageContent, Platform, Rectangle } from '../../../platform'
import type { NotificationName, Notifications } from '../../ipc/notifications'
import type { PageLink, Pages } from '../../ipc/pages'
import type { MainWindowCloseHold } from '../../ipc/schemas'
import type { OpenLink } from '../links'
import type { ShellState } from '../state'
import {
  type DestroyBlocker,
  destroyBlocker,
  type LifecycleEvent,
  stepWindowLifecycle,
  type WindowPhase,
} from './lifecycle'

const DESTROY_GRACE_MS = 15_000
const CLOSE_FORCE_AFTER_MS = 5_000
const DICTATION_WAKE_GRACE_MS = 30_000

export interface MainWindowDeps {
  platform: Platform
  state: ShellState
  pages: Pick<Pages, 'open'>
  openLink: OpenLink
  title: string
  icon: string
  content: PageContent
  /** The script that puts the core's operations into the page, and what it is told besides the core's address. */
  bridge: { script: string; data: Record<string, unknown> }
  runtime: {
    isActive(): boolean
    isPageReady(): boolean
    /** A take is running or being processed. */
    isBusy(): boolean
    /** Follows the window's page from its first load to its end. */
    attachWindow(window: AppWindow): void
  }
  isUpdateDownloading(): boolean
}

/**
 * The one window with the whole user interface. Closing hides it; hidden for a while and needed by nobody it
 * goes, and its page with it. Whoever needs it again gets a new one.
 */
export function createMainWindow(deps: MainWindowDeps) {
  const { platform, state, runtime } = deps

  let current: AppWindow | null = null
  let link: PageLink | null = null
  let phase: WindowPhase = 'none'
  let graceTimer: NodeJS.Timeout | undefined
  let closingForDestroy = false
  let holds: readonly MainWindowCloseHold[] = []
  let dictationWake: NodeJS.Timeout | null = null
  let inDock = false
  /** Where the window stood when it was closed last: there it is looked for. */
  let lastPlace: { bounds: Rectangle | null; maximized: boolean } | null = null

  /** The window, unless there is none or it is on its way out. */
  const get = () => (current && !current.isDestroyed() ? current : null)

  function isVisible(): boolean {
    const window = get()
    return (window?.isVisible() && !window.isMinimized()) ?? false
  }

  function currentDestroyBlocker(): DestroyBlocker | null {
    const window = get()
    // A covered window can report that it was hidden, so its state is read now.
    const visibility = window?.isMinimized() ? 'minimized' : window?.isVisible() ? 'visible' : 'hidden'
    return destroyBlocker({
      quitting: state.isQuittingRequested(),
      window: visibility,
      runtimeActive: runtime.isActive(),
      pageReady: runtime.isPageReady(),
      dictationBusy: runtime.isBusy(),
      rendererHolds: holds,
      updateDownloading: deps.isUpdateDownloading(),
    })
  }

  function driveWindowLifecycle(event: LifecycleEvent): void {
    const step = stepWindowLifecycle(phase, event)
    phase = step.phase
    if (!step.effect) return
    clearTimeout(graceTimer)
    if (step.effect === 'close-window') closeParkedWindow()
    if (step.effect !== 'start-timer') return
    graceTimer = setTimeout(
      () => driveWindowLifecycle({ type: 'grace-elapsed', blocker: currentDestroyBlocker() }),
      DESTROY_GRACE_MS,
    )
  }

  function closeParkedWindow(): void {
    const window = get()
    if (!window) return
    closingForDestroy = true
    window.close()
    setTimeout(() => {
      if (window.isDestroyed()) return
      if (!window.isVisible()) return window.destroy()
      closingForDestroy = false
      phase = 'open'
    }, CLOSE_FORCE_AFTER_MS)
  }

  function syncActivationPolicy(): void {
    if (!platform.can.dock || inDock) return
    inDock = true
    platform.app.showInDock()
  }

  function syncBackgroundThrottling(): void {
    const window = get()
    window?.page.setBackgroundThrottling(!window.isVisible() && !dictationWake)
  }

  /** Keeps a hidden page quick while it has dictation to handle. */
  function wakeRendererForDictation(): void {
    if (runtime.isActive()) return
    if (dictationWake) clearTimeout(dictationWake)
    dictationWake = setTimeout(() => {
      dictationWake = null
      syncBackgroundThrottling()
    }, DICTATION_WAKE_GRACE_MS)
    syncBackgroundThrottling()
  }

  /** A new line for each load of the page; the last one ends with its page. */
  function openPageLink(): string {
    link?.close()
    link = deps.pages.open()
    return link.address
  }

  function createAppWindow({ hidden = false } = {}): void {
    const window = platform.windows.create({
      title: deps.title,
      width: 1200,
      height: 820,
      minWidth: 1100,
      minHeight: 800,
      icon: deps.icon,
      frame: 'controls',
      resizable: true,
      maximizable: true,
      bridge: {
        script: deps.bridge.script,
        data: () => ({ ...deps.bridge.data, address: openPageLink() }),
      },
    })
    current = window
    syncBackgroundThrottling()
    runtime.attachWindow(window)
    closingForDestroy = false
    driveWindowLifecycle({ type: 'created', hidden })
    followWindow(window, hidden)
    window.load(deps.content)
  }

  function rememberPlace(window: AppWindow): void {
    const maximized = window.isMaximized()
    const fillsScreen = maximized || window.isFullScreen()
    lastPlace = { bounds: fillsScreen ? (lastPlace?.bounds ?? null) : window.getBounds(), maximized }
  }

  function show(window: AppWindow): void {
    if (lastPlace && !window.isVisible() && !window.isMinimized()) {
      if (lastPlace.bounds) window.setBounds(lastPlace.bounds)
      if (lastPlace.maximized) window.maximize()
    }
    window.show()
  }

  function followWindow(window: AppWindow, hidden: boolean): void {
    const sync = () => {
      syncActivationPolicy()
      syncBackgroundThrottling()
    }
    window.onReadyToShow(() => {
      window.setShownInTaskbar(true)
      if (!hidden) show(window)
    })
    window.onCloseRequest((refuse) => {
      if (state.isQuittingRequested() || closingForDestroy || window.isDestroyed()) return
      refuse()
      rememberPlace(window)
      window.hide()
    })
    window.onFocus(() => {
      if (state.isWidgetInteractionInProgress()) window.blur()
      else syncActivationPolicy()
    })
    window.onShow(() => {
      window.setShownInTaskbar(true)
      sync()
      driveWindowLifecycle({ type: 'shown' })
    })
    window.onHide(() => {
      sync()
      driveWindowLifecycle({ type: 'hidden' })
    })
    window.onMinimize(sync)
    window.onRestore(sync)
    window.page.onNavigated(() => {
      holds = []
    })
    window.page.onLinkRequested((url) => void deps.openLink(url).catch(() => {}))
    window.onClosed(() => {
      // The events of a window that was replaced say nothing about its successor.
      if (window !== current) return
      current = null
      holds = []
      closingForDestroy = false
      link?.close()
      link = null
      driveWindowLifecycle({ type: 'closed' })
    })
  }

  function showAndFocusMainWindow(): void {
    if (!get()) createAppWindow()
    const window = get()
    if (!window) return
    if (platform.can.dock) {
      platform.app.focus()
      platform.app.showInDock()
    }
    if (window.isMinimized()) window.restore()
    show(window)
    window.moveToTop()
    window.focus()
  }

  /** Somebody must handle the widget's commands: the runtime, or else a page. */
  function ensureMainWindowForInactiveRuntime(): void {
    if (state.isQuittingRequested() || get() || runtime.isActive()) return
    createAppWindow({ hidden: true })
  }

  /** False when no window is there to hear it. */
  function send<C extends NotificationName>(channel: C, ...values: Notifications[C]): boolean {
    if (!get() || !link) return false
    link.send(channel, ...values)
    return true
  }

  /** Holds the notification until the page has loaded and its components listen. */
  function sendWhenLoaded<C extends NotificationName>(channel: C, ...values: Notifications[C]): void {
    const window = get()
    if (!window?.page.isLoading()) return void send(channel, ...values)
    const stop = window.page.onLoaded(() => {
      stop()
      send(channel, ...values)
    })
  }

  return {
    get,
    isVisible,
    createAppWindow,
    showAndFocusMainWindow,
    ensureMainWindowForInactiveRuntime,
    setMainWindowCloseHolds(next: readonly MainWindowCloseHold[]) {
      holds = next
    },
    wakeRendererForDictation,
    syncActivationPolicy,
    send,
    sendWhenLoaded,
    /** Sends on a channel of the auth client, which names its own. */
    sendUnchecked: (channel: string, ...values: unknown[]) => link?.sendUnchecked(channel, ...values),
  }
}
export type MainWindow = ReturnType<typeof createMainWindow>
