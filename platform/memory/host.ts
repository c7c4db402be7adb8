import type { Handlers, Link } from '../hosted/link'
import type { HostCalls, WindowState } from '../hosted/protocol'
import type { WindowCalls } from '../hosted/windows'
import type { PageContent } from '../window'

/** What a test sees of a window's page, and does to it. */
export interface MemoryPage {
  content: PageContent | null
  /** What the bridge script of the present load was given. */
  bridgeData: unknown
  /** Commands that reached the page, in their order: "edit copy", "insertText hello", "reload" ... */
  readonly log: string[]
  /** Answers `evaluate`. */
  evaluate: (script: string) => unknown
  backgroundThrottling: boolean
}

/** Draws windows nowhere and answers at once. */
export function createMemoryHost(core: () => Handlers<WindowCalls>) {
  const windows = new Map<number, { state: WindowState; page: MemoryPage }>()

  const report = (id: number, change: Partial<WindowState>) => {
    const window = windows.get(id)
    if (!window) return
    window.state = { ...window.state, ...change }
    core().windowState(id, window.state)
  }
  const close = (id: number) => {
    if (windows.delete(id)) core().closed(id)
  }
  const pageLog = (id: number, line: string) => void windows.get(id)?.page.log.push(line)

  const handlers: Partial<Handlers<HostCalls>> = {
    createWindow(id, { width, height, bridge }) {
      const bounds = { x: 0, y: 0, width, height }
      windows.set(id, {
        state: {
          visible: false,
          focused: false,
          minimized: false,
          maximized: false,
          fullScreen: false,
          bounds,
        },
        page: {
          content: null,
          bridgeData: bridge?.data,
          log: [],
          evaluate: () => undefined,
          backgroundThrottling: true,
        },
      })
    },
    load(id, content) {
      const window = windows.get(id)
      if (window) window.page.content = content
    },
    window(id, command) {
      switch (command) {
        case 'show':
          return report(id, { visible: true, minimized: false, focused: true })
        case 'showInactive':
          return report(id, { visible: true })
        case 'hide':
          return report(id, { visible: false, focused: false })
        case 'focus':
          return report(id, { focused: true })
        case 'blur':
          return report(id, { focused: false })
        case 'minimize':
          return report(id, { minimized: true, focused: false })
        case 'restore':
          return report(id, { minimized: false })
        case 'maximize':
          return report(id, { maximized: true })
        case 'unmaximize':
          return report(id, { maximized: false })
        case 'close':
        case 'destroy':
          return close(id)
      }
    },
    setFullScreen: (id, fullScreen) => report(id, { fullScreen }),
    setBounds: (id, bounds) => report(id, { bounds }),
    evaluate: (id, script) => windows.get(id)?.page.evaluate(script),
    insertText: (id, text) => pageLog(id, `insertText ${text}`),
    edit: (id, command) => pageLog(id, `edit ${command}`),
    reload(id, bypassCache) {
      pageLog(id, bypassCache ? 'reload bypassing the cache' : 'reload')
      const window = windows.get(id)
      if (window) window.page.bridgeData = core().bridgeData(id)
    },
    toggleDeveloperTools: (id) => pageLog(id, 'toggleDeveloperTools'),
    setBackgroundThrottling(id, on) {
      const window = windows.get(id)
      if (window) window.page.backgroundThrottling = on
    },
  }

  const run = (name: string, args: unknown[]) =>
    (handlers as Record<string, ((...args: unknown[]) => unknown) | undefined>)[name]?.(...args)

  const link: Link<HostCalls> = {
    tell: (name, ...args) => void run(name, args),
    ask: async (name, ...args) => (await run(name, args)) as never,
  }
  return { link, page: (id: number) => windows.get(id)?.page }
}
