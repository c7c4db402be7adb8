import type { SessionCheck } from '../backend/auth/session-check'
import type { ShowWidgetIfSessionValid } from './widget-start'
import type { MainWindow } from './window/main-window'

const STARTUP_ACCOUNT_WAIT_MS = 10_000

interface FirstWindowDeps {
  mainWindow: MainWindow
  /** The computer started the application, not the user. */
  startHidden: boolean
  /** A hidden window need not exist. */
  canBeMissing: boolean
  showWidgetIfSessionValid: ShowWidgetIfSessionValid
  checkSession(): Promise<SessionCheck>
  whenRuntimeAccountLoaded(): Promise<unknown>
}

/** Which window a start brings: one to see, a hidden one, or none for as long as the widget does. */
export function createFirstWindow(deps: FirstWindowDeps) {
  const { mainWindow, startHidden } = deps
  const deferWindow = startHidden && deps.canBeMissing

  /** Shows the window of a hidden start without a widget, unless the session may just be out of reach. */
  async function showUnlessSignedIn(reason: string): Promise<void> {
    if (reason === 'no-session' && (await deps.checkSession()).status !== 'invalid') return
    mainWindow.showAndFocusMainWindow()
  }

  async function createDeferredWindow(): Promise<void> {
    let limit: NodeJS.Timeout | undefined
    const waitedLongEnough = new Promise((done) => {
      limit = setTimeout(done, STARTUP_ACCOUNT_WAIT_MS)
    })
    await Promise.race([deps.whenRuntimeAccountLoaded().catch(() => {}), waitedLongEnough])
    clearTimeout(limit)
    mainWindow.ensureMainWindowForInactiveRuntime()
  }

  return {
    open() {
      if (!deferWindow) mainWindow.createAppWindow({ hidden: startHidden })
    },
    async showWidget(): Promise<void> {
      const { shown, reason } = await deps.showWidgetIfSessionValid()
      if (startHidden && !shown) await showUnlessSignedIn(reason)
    },
    /** Returns at once; the window comes in the background. */
    createDeferred() {
      if (deferWindow) void createDeferredWindow()
    },
  }
}
