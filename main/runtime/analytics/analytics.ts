import { normalizeError } from '../../../shared/analytics/errors'
import type { DictationRuntimeEvent } from '../../ipc/schemas'
import type { AnalyticsPort, AnalyticsProperties } from '../ports'
import { type PosthogCapture, sanitizeProperties } from './capture'

interface RuntimeAnalyticsDeps {
  /** Tells whether the main window took it. */
  sendToPage(event: DictationRuntimeEvent): boolean
  posthog: PosthogCapture
}

/** The main window records events under its own session; without one the core posts them. Nothing waits. */
export function createRuntimeAnalytics({ sendToPage, posthog }: RuntimeAnalyticsDeps): AnalyticsPort {
  function isTakenByPage(
    kind: 'capture' | 'exception',
    name: string,
    properties?: AnalyticsProperties,
  ): boolean {
    try {
      return sendToPage({ type: 'analytics', kind, name, properties: sanitizeProperties(properties) })
    } catch {
      return false
    }
  }

  return {
    capture(event, properties) {
      if (!isTakenByPage('capture', event, properties)) posthog.capture(event, properties)
    },
    captureException(error, properties) {
      const name = typeof error === 'string' ? error : normalizeError(error).message
      if (!isTakenByPage('exception', name, properties)) posthog.captureException(error, properties)
    },
  }
}
