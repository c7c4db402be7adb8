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

/** The widget is there for who is signed in. */
export function createWidgetStart(deps: WidgetStartDeps) {
  return async function showWidgetIfSessionValid({
    skipEmailVerificationCheck = false,
  } = {}): Promise<WidgetStartResult> {
    // It runs for as long as somebody is signed in, and the whole window asks for it at each start.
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
