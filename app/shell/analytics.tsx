/*
 * Two components that draw nothing and work through effects. One reports the opening of the window
 * and uncaught errors, and adds the app version once it is known. The other follows the session:
 * it gives or withdraws the agreement and ties events to an account.
 */
import { useEffect, useRef } from 'react'
import { toBackendUserUid } from '../../shared/account/uid'
import { isInternalEmail } from '../../shared/analytics/internal-email'
import { settings } from '../../shared/build-settings'
import {
  captureAnalyticsEvent,
  isAnalyticsEnabled,
  setAgreement,
  withAnalyticsClient,
} from '../analytics/client'
import { serializeReason } from '../analytics/errors'
import { useAnalytics } from '../analytics/use-analytics'
import { useUserProfile } from '../api/account/hooks'
import { useAuth } from '../api/session/auth'
import { useAppVersion } from '../api/updates/app-version'

/** Records that the window opened, and every error that nobody caught. */
export function AnalyticsBootstrap() {
  const { register, captureException } = useAnalytics()
  const version = useAppVersion()
  // Outlives reruns of the effect: when captureException changes, the listeners are attached anew,
  // but the opening isn't counted again.
  const opened = useRef(false)
  useEffect(() => {
    if (!isAnalyticsEnabled()) return
    if (!opened.current) captureAnalyticsEvent('app_opened', { pathname: location.pathname })
    opened.current = true

    // A browser may report an error without its object, as for scripts of another origin; then the
    // message has to do.
    const onError = ({ error, message, filename, lineno, colno }: ErrorEvent) =>
      captureException(error ?? message, { source: 'window.error', filename, line: lineno, column: colno })
    const onRejection = ({ reason }: PromiseRejectionEvent) =>
      captureException(reason, {
        source: 'window.unhandledrejection',
        rejection_reason: serializeReason(reason),
      })
    window.addEventListener('error', onError)
    window.addEventListener('unhandledrejection', onRejection)
    return () => {
      window.removeEventListener('error', onError)
      window.removeEventListener('unhandledrejection', onRejection)
    }
  }, [captureException])
  useEffect(() => {
    if (version) register({ app_version: version })
  }, [version, register])
  return null
}

/** Keeps the analytics identity in step with who is signed in. */
export function AnalyticsIdentity() {
  const { token, isAuthenticated } = useAuth()
  const { data: profile } = useUserProfile()
  const { reset } = useAnalytics()
  // The id last identified. A window that starts signed out has none, and so causes no reset.
  const identified = useRef<string | null>(null)
  const { uid, email } = profile ?? {}

  useEffect(() => {
    if (!isAuthenticated || !token) {
      if (identified.current) reset()
      identified.current = null
      return setAgreement(false)
    }
    setAgreement(true)
    // The profile may arrive after the token. Until then the id comes from the token; the effect
    // runs again once uid or email is there, and a uid that isn't blank takes precedence.
    const distinctId = uid?.trim() || toBackendUserUid(token)
    if (!distinctId) return
    const is_internal_user = isInternalEmail(email, settings.internalEmailDomains)
    withAnalyticsClient((client) => {
      client.identify(distinctId, { ...(uid && { uid }), is_internal_user })
      client.register({ is_internal_user })
    })
    identified.current = distinctId
  }, [token, isAuthenticated, uid, email, reset])
  return null
}
