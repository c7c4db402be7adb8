import type { SessionCheck } from '../backend/auth/session-check'

interface WidgetStartResult {
  shown: boolean
  reason: 'shown' | 'no-session' | 'email-unverified'
}

interface WidgetStartDeps {
  checkSession(): Promise<SessionCheck>
  /** Lets the dictation runtime refresh what it knows of the account. */
  notifyRuntimeSessionValid(): void
  widget: { isRunning(): boolean; start(): void }
  syncActivationPolicy(): void
}

/** Shows the widget to whoever is signed in, and tells why others don't get it. */
export function createWidgetStart(deps: WidgetStartDeps) {
  return async function showWidgetIfSessionValid({
    skipEmailVerificationCheck = false,
  } = {}): Promise<WidgetStartResult> {
    // The widget runs for as long as somebody is signed in, and the window's page asks for it whenever it looks who
    // that is.
    if (deps.widget.isRunning()) return { shown: true, reason: 'shown' }
    const session = await deps.checkSession()
    if (session.emailVerified === undefined) return { shown: false, reason: 'no-session' }
    if (!skipEmailVerificationCheck && !session.emailVerified) {
      return { shown: false, reason: 'email-unverified' }
    }
    deps.notifyRuntimeSessionValid()
    deps.widget.start()
    deps.syncActivationPolicy()
    return { shown: true, reason: 'shown' }
  }
}
export type ShowWidgetIfSessionValid = ReturnType<typeof createWidgetStart>
