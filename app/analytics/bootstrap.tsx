/*
 * Both components here render nothing and exist for their effects. One reports the opening of the
 * window, the application's version and uncaught errors for as long as it is mounted. The other
 * follows the session: it identifies the user once there is an id, and resets when a user
 * identified earlier has signed out. With analytics disabled, neither listeners nor identities are
 * set up.
 */
import { useEffect, useRef } from 'react'
import { toBackendUserUid } from '../../shared/account/uid'
import { settings } from '../../shared/build-settings'
import { useUserProfile } from '../api/account/hooks'
import { useAuth } from '../session/auth'
import { getAnalyticsClient, isAnalyticsEnabled, withSharedProperties } from './client'
import { normalizeError, serializeReason } from './errors'
import { useAnalytics } from './use-analytics'

/** Records that the window opened, and every error that nobody caught. */
export function AnalyticsBootstrap() {
  const opened = useRef(false)
  useEffect(() => {
    const client = getAnalyticsClient()
    if (!isAnalyticsEnabled()) return
    // React's strict mode runs effects twice in development while refs survive, so the ref keeps
    // the event from being sent again.
    if (!opened.current) client.capture('app_opened', withSharedProperties({ pathname: location.pathname }))
    opened.current = true

    let mounted = true
    // Without the bridge the optional chain ends here, `then` and `catch` included, and no version
    // is registered.
    void window.conveyor?.app
      ?.version?.()
      .then((version) => {
        // The answer may come after the cleanup, which is why `mounted` is checked here.
        if (mounted && version.trim()) client.register(withSharedProperties({ app_version: version.trim() }))
      })
      .catch(() => {})

    const report = (thrown: unknown, source: string, more: Record<string, unknown>) => {
      const error = normalizeError(thrown)
      // `more` is spread last, so a field of the same name in it would win.
      const described = { source, error_message: error.message, error_name: error.name, ...more }
      client.captureException(error, withSharedProperties(described))
    }
    // Browsers give no error object for some failures, such as those of cross-origin scripts; the
    // message then stands in.
    const onError = ({ error, message, filename, lineno, colno }: ErrorEvent) =>
      report(error ?? message, 'window.error', { filename, line: lineno, column: colno })
    const onRejection = ({ reason }: PromiseRejectionEvent) =>
      report(reason, 'window.unhandledrejection', { rejection_reason: serializeReason(reason) })
    window.addEventListener('error', onError)
    window.addEventListener('unhandledrejection', onRejection)
    // Removal needs the very functions that were added, so both handlers are constants of this
    // effect run.
    return () => {
      mounted = false
      window.removeEventListener('error', onError)
      window.removeEventListener('unhandledrejection', onRejection)
    }
  }, [])
  return null
}

export function isInternalEmail(email: string | null | undefined): boolean {
  const domain = email?.trim().toLowerCase().split('@')[1]
  return Boolean(domain && settings.internalEmailDomains.includes(domain))
}

/** Keeps the analytics identity in step with who is signed in. */
export function AnalyticsIdentity() {
  const { token, isAuthenticated } = useAuth()
  const { data: profile } = useUserProfile()
  const { posthog, reset } = useAnalytics()
  const identified = useRef<string | null>(null)
  const { uid, email } = profile ?? {}

  useEffect(() => {
    if (!isAuthenticated || !token) {
      // Resets only after this component has identified somebody, so a page that starts signed out
      // calls nothing.
      if (identified.current) reset()
      identified.current = null
      return
    }
    // Until the profile has loaded, the id is derived from the token; the effect runs again when
    // `uid` or `email` arrives.
    const distinctId = uid?.trim() || toBackendUserUid(token)
    if (!distinctId || !isAnalyticsEnabled()) return
    const is_internal_user = isInternalEmail(email)
    posthog.identify(distinctId, { ...(uid && { uid }), is_internal_user })
    posthog.register({ is_internal_user })
    identified.current = distinctId
  }, [token, isAuthenticated, uid, email, posthog, reset])
  return null
}
