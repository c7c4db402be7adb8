import type { AnalyticsProperties } from '../../shared/analytics/shared-properties'
import { captureAnalyticsEvent, getAnalyticsClient, isAnalyticsEnabled, withSharedProperties } from './client'
import { normalizeError } from './errors'

const spentKeys = new Set<string>()

const withValues = (properties: AnalyticsProperties): AnalyticsProperties =>
  Object.fromEntries(Object.entries(properties).filter(([, value]) => value !== undefined))

function captureException(thrown: unknown, properties: AnalyticsProperties = {}): void {
  if (!isAnalyticsEnabled()) return
  const error = normalizeError(thrown)
  const described = { error_message: error.message, error_name: error.name, ...withValues(properties) }
  getAnalyticsClient().captureException(error, withSharedProperties(described))
}

// One object for the life of the page, so that effects may depend on its operations.
const analytics = {
  get posthog() {
    return getAnalyticsClient()
  },
  capture: captureAnalyticsEvent,
  /** Once in the life of a page, whoever asks. */
  captureOnce(key: string, event: string, properties?: AnalyticsProperties): void {
    if (spentKeys.has(key)) return
    spentKeys.add(key)
    captureAnalyticsEvent(event, properties)
  },
  captureException,
  identify(distinctId: string, properties?: AnalyticsProperties): void {
    const id = distinctId.trim()
    if (id && isAnalyticsEnabled()) getAnalyticsClient().identify(id, withSharedProperties(properties))
  },
  setPersonProperties(properties: AnalyticsProperties): void {
    const given = withValues(properties)
    if (isAnalyticsEnabled() && Object.keys(given).length > 0) getAnalyticsClient().setPersonProperties(given)
  },
  reset(): void {
    if (!isAnalyticsEnabled()) return
    getAnalyticsClient().reset()
    getAnalyticsClient().register(withSharedProperties())
  },
  register(properties: AnalyticsProperties): void {
    if (!isAnalyticsEnabled() || Object.keys(withValues(properties)).length === 0) return
    getAnalyticsClient().register(withSharedProperties(properties))
  },
}

export const useAnalytics = () => analytics
