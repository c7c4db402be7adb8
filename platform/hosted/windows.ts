import type { Unsubscribe } from '../index'
import { createListeners } from '../listeners'
import type { AppWindow, PageContent, WindowOptions, Windows } from '../window'
import type { Handlers, Link } from './link'
import type { CoreCalls, HostCalls, WindowCommand, WindowState } from './protocol'

/** What the host reports of windows. */
export type WindowCalls = Pick<
  CoreCalls,
  | 'windowState'
  | 'readyToShow'
  | 'closeRequested'
  | 'closed'
  | 'loaded'
  | 'pageGone'
  | 'titleChanged'
  | 'linkRequested'
  | 'bridgeData'
>

/**
 * The core's picture of its windows. The host draws them; what it reports is mirrored here, so that the core's
 * questions are answered at once and a new host can be given everything again.
 */
export function createWindows(host: Link<HostCalls>) {
  const open = new Map<number, ReturnType<typeof createWindow>>()
  const created = createListeners<[AppWindow]>()
  const focused = createListeners()
  const allClosed = createListeners()
  let lastId = 0

  function createWindow(id: number, options: WindowOptions) {
    const { bridge, ...look } = options
    const events = {
      readyToShow: createListeners(),
      closeRequest: createListeners<[refuse: () => void]>(),
      closed: createListeners(),
      focus: createListeners(),
      show: createListeners(),
      hide: createListeners(),
      minimize: createListeners(),
      restore: createListeners(),
      loaded: createListeners(),
      navigated: createListeners(),
      gone: createListeners(),
      title: createListeners<[string]>(),
      link: createListeners<[string]>(),
    }
    const nowhere: WindowState = {
      visible: false,
      focused: false,
      minimized: false,
      maximized: false,
      fullScreen: false,
      bounds: { x: 0, y: 0, width: 0, height: 0 },
    }
    let reported: WindowState = {
      ...nowhere,
      bounds: { ...nowhere.bounds, width: look.width, height: look.height },
    }
    // The state that the window has once the host has carried out the commands on their way to it.
    let state = reported
    let content: PageContent | null = null
    let destroyed = false
    let loading = false
    let isReadyToShow = false
    // What a new host must be told again.
    let zoomLevel = 0
    let throttling = true
    let inTaskbar = true
    let toolsLocked = false

    const command = (name: WindowCommand, ahead: Partial<WindowState> = {}) => {
      if (destroyed) return
      state = { ...state, ...ahead }
      host.tell('window', id, name)
    }
    const tell: Link<HostCalls>['tell'] = (name, ...args) => {
      if (!destroyed) host.tell(name, ...args)
    }
    const askPage: Link<HostCalls>['ask'] = (name, ...args) =>
      destroyed ? Promise.reject(new Error('The window is closed')) : host.ask(name, ...args)

    function forget(): void {
      if (destroyed) return
      destroyed = true
      loading = false
      state = nowhere
      open.delete(id)
      events.closed.emit()
      if (open.size === 0) allClosed.emit()
    }

    function requestClose(): void {
      if (destroyed) return
      let refused = false
      events.closeRequest.emit(() => {
        refused = true
      })
      if (!refused) command('close')
    }

    const place = () =>
      host.tell('createWindow', id, {
        ...look,
        ...(bridge && { bridge: { script: bridge.script, data: bridge.data() } }),
      })

    const window: AppWindow = {
      id,
      load(next) {
        content = next
        loading = true
        tell('load', id, next)
      },
      show: () => command('show', { visible: true, minimized: false }),
      showInactive: () => command('showInactive', { visible: true }),
      hide: () => command('hide', { visible: false, focused: false }),
      focus: () => command('focus'),
      blur: () => command('blur'),
      moveToTop: () => command('moveToTop'),
      minimize: () => command('minimize', { minimized: true }),
      restore: () => command('restore', { minimized: false }),
      maximize: () => command('maximize', { maximized: true }),
      unmaximize: () => command('unmaximize', { maximized: false }),
      setFullScreen(on) {
        state = { ...state, fullScreen: on && !destroyed }
        tell('setFullScreen', id, on)
      },
      setShownInTaskbar(on) {
        inTaskbar = on
        tell('setShownInTaskbar', id, on)
      },
      setBounds(bounds) {
        if (!destroyed) state = { ...state, bounds }
        tell('setBounds', id, bounds)
      },
      setIgnoreMouse: (on) => tell('setIgnoreMouse', id, on),
      startFileDrag: ({ file, image }) => tell('startFileDrag', id, file, image),
      close: requestClose,
      destroy() {
        command('destroy')
        forget()
      },

      isDestroyed: () => destroyed,
      isVisible: () => state.visible && !state.minimized,
      isFocused: () => state.focused,
      isMinimized: () => state.minimized,
      isMaximized: () => state.maximized,
      isFullScreen: () => state.fullScreen,
      isMinimizable: () => !destroyed && !look.panel,
      isMaximizable: () => !destroyed && look.maximizable !== false && look.resizable !== false,
      getBounds: () => ({ ...state.bounds }),

      onReadyToShow: events.readyToShow.add,
      onCloseRequest: events.closeRequest.add,
      onClosed: events.closed.add,
      onFocus: events.focus.add,
      onShow: events.show.add,
      onHide: events.hide.add,
      onMinimize: events.minimize.add,
      onRestore: events.restore.add,

      page: {
        isLoading: () => loading,
        onLoaded: events.loaded.add,
        onNavigated: events.navigated.add,
        onGone: events.gone.add,
        onTitleChanged: events.title.add,
        onLinkRequested: events.link.add,
        evaluate: (script) => askPage('evaluate', id, script),
        insertText: (text) => askPage('insertText', id, text),
        edit: (name) => tell('edit', id, name),
        reload: ({ bypassCache } = { bypassCache: false }) => tell('reload', id, bypassCache),
        getZoomLevel: () => zoomLevel,
        setZoomLevel(level) {
          zoomLevel = level
          tell('setZoomLevel', id, level)
        },
        setBackgroundThrottling(on) {
          throttling = on
          tell('setBackgroundThrottling', id, on)
        },
        toggleDeveloperTools: () => tell('toggleDeveloperTools', id),
        lockDeveloperTools() {
          toolsLocked = true
          tell('lockDeveloperTools', id)
        },
      },
    }

    return {
      window,
      place,
      forget,
      requestClose,
      readyToShow() {
        if (isReadyToShow) return
        isReadyToShow = true
        events.readyToShow.emit()
      },
      report(next: WindowState) {
        const before = reported
        reported = next
        state = next
        if (next.visible && !before.visible) events.show.emit()
        if (!next.visible && before.visible) events.hide.emit()
        if (next.minimized && !before.minimized) events.minimize.emit()
        if (!next.minimized && before.minimized) events.restore.emit()
        if (next.focused && !before.focused) {
          events.focus.emit()
          focused.emit()
        }
      },
      loaded() {
        if (!loading) return
        loading = false
        events.loaded.emit()
      },
      /** Called between two pages, when the last one has said all it will and the next one nothing yet. */
      nextLoad(): unknown {
        loading = true
        events.navigated.emit()
        return bridge?.data() ?? null
      },
      pageGone: () => events.gone.emit(),
      titleChanged: events.title.emit,
      linkRequested: events.link.emit,
      /** Gives a new host the window as the old one had it. */
      bringBack() {
        const { bounds, visible, minimized, maximized, fullScreen } = state
        events.navigated.emit()
        place()
        if (bounds.x || bounds.y) host.tell('setBounds', id, bounds)
        if (zoomLevel) host.tell('setZoomLevel', id, zoomLevel)
        if (!throttling) host.tell('setBackgroundThrottling', id, false)
        if (!inTaskbar) host.tell('setShownInTaskbar', id, false)
        if (toolsLocked) host.tell('lockDeveloperTools', id)
        if (maximized) host.tell('window', id, 'maximize')
        if (fullScreen) host.tell('setFullScreen', id, true)
        if (content) {
          loading = true
          host.tell('load', id, content)
        }
        if (visible) host.tell('window', id, 'showInactive')
        if (minimized) host.tell('window', id, 'minimize')
      },
    }
  }

  const windows: Windows = {
    create(options) {
      const id = ++lastId
      const entry = createWindow(id, options)
      // A host that this starts is given the windows that were there before.
      entry.place()
      open.set(id, entry)
      created.emit(entry.window)
      return entry.window
    },
    all: () => [...open.values()].map(({ window }) => window),
    onCreated: created.add,
  }

  const handlers: Handlers<WindowCalls> = {
    windowState: (id, state) => open.get(id)?.report(state),
    readyToShow: (id) => open.get(id)?.readyToShow(),
    closeRequested: (id) => open.get(id)?.requestClose(),
    closed: (id) => open.get(id)?.forget(),
    loaded: (id) => open.get(id)?.loaded(),
    pageGone: (id) => open.get(id)?.pageGone(),
    titleChanged: (id, title) => open.get(id)?.titleChanged(title),
    linkRequested: (id, url) => open.get(id)?.linkRequested(url),
    bridgeData: (id) => open.get(id)?.nextLoad() ?? null,
  }

  return {
    windows,
    handlers,
    onFocused: focused.add as (listener: () => void) => Unsubscribe,
    onAllClosed: allClosed.add as (listener: () => void) => Unsubscribe,
    /** The host has died, and every page with it. */
    hostGone() {
      for (const entry of open.values()) entry.pageGone()
    },
    bringBack() {
      for (const entry of [...open.values()]) entry.bringBack()
    },
  }
}
