/*
 * Offers components one fixed set of analytics operations. Each goes through
 * `withAnalyticsClient`, so a call made before the agreement waits its turn, and without a key and
 * host it has no effect. Shared properties are added inside the callback, when the client is
 * ready, and not at the time of the call.
 */
import { normalizeError } from '../../shared/analytics/errors'
import type { AnalyticsProperties } from '../../shared/analytics/shared-properties'
import { captureAnalyticsEvent, withAnalyticsClient, withSharedProperties } from './client'

/**
 * Shared by all components of the page; `reset` doesn't empty it, so a new user doesn't free a
 * key.
 */
const spentKeys = new Set<string>()

/**
 * Drops only undefined: null, false, 0 and empty text stay.
 */
const withValues = (properties: AnalyticsProperties): AnalyticsProperties =>
  Object.fromEntries(Object.entries(properties).filter(([, value]) => value !== undefined))

function captureException(thrown: unknown, properties: AnalyticsProperties = {}): void {
  const error = normalizeError(thrown)
  // Properties given by the caller override the name and message taken from the error.
  const described = { error_message: error.message, error_name: error.name, ...withValues(properties) }
  withAnalyticsClient((client) => client.captureException(error, withSharedProperties(described)))
}

// One object for the life of the page, so that effects may depend on its operations.
const analytics = {
  capture: captureAnalyticsEvent,
  /** Records the event only the first time that the key is given in the life of the page. */
  captureOnce(key: string, event: string, properties?: AnalyticsProperties): void {
    if (spentKeys.has(key)) return
    // The key is spent at the call, even if the event is still waiting or is never sent.
    spentKeys.add(key)
    captureAnalyticsEvent(event, properties)
  },
  captureException,
  identify(distinctId: string, properties?: AnalyticsProperties): void {
    const id = distinctId.trim()
    if (id) withAnalyticsClient((client) => client.identify(id, withSharedProperties(properties)))
  },
  setPersonProperties(properties: AnalyticsProperties): void {
    const given = withValues(properties)
    if (Object.keys(given).length > 0) withAnalyticsClient((client) => client.setPersonProperties(given))
  },
  reset(): void {
    withAnalyticsClient((client) => {
      // The library's reset also clears registered properties, so the shared ones are registered
      // again in the same step.
      client.reset()
      client.register(withSharedProperties())
    })
  },
  register(properties: AnalyticsProperties): void {
    if (Object.keys(withValues(properties)).length === 0) return
    withAnalyticsClient((client) => client.register(withSharedProperties(properties)))
  },
}

export const useAnalytics = () => analytics
