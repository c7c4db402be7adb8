/*
 * Builds an event into a JSON body and posts it without waiting for the answer. Before that the
 * settings must allow sending, the host must have an allowed origin, and somebody must be signed
 * in; if one of these fails, the call returns false and no request is made. Exceptions take the
 * same path as an event with a fixed name.
 */
import type { HttpFetch } from '../../../platform/http'
import { normalizeError } from '../../../shared/analytics/errors'
import { isInternalEmail } from '../../../shared/analytics/internal-email'
import { buildSharedAnalyticsProperties } from '../../../shared/analytics/shared-properties'
import type { Settings } from '../../../shared/build-settings'
import type { AnalyticsProperties } from '../ports'

const CAPTURE_PATH = '/i/v0/e/'
/**
 * Ends a request that hangs. The abort rejects the fetch, and that rejection is swallowed like any
 * other failure.
 */
const POSTHOG_CAPTURE_TIMEOUT_MS = 5000

export interface CaptureConfig {
  key: string
  host: string
  /** Events go to these origins and nowhere else. */
  allowedOrigins: readonly string[]
  internalEmailDomains: readonly string[]
  isDevelopment: boolean
  /** "true" or "1" turns analytics on in a development build. */
  developmentOverride: string
}

/**
 * An app that isn't packaged counts as a development build, where analytics stay off unless the
 * override turns them on.
 */
export const captureConfigOf = (settings: Settings, app: { isPackaged: boolean }): CaptureConfig => ({
  key: settings.analyticsKey,
  host: settings.analyticsHost,
  allowedOrigins: settings.analyticsOrigins,
  internalEmailDomains: settings.internalEmailDomains,
  isDevelopment: !app.isPackaged,
  developmentOverride: settings.analyticsInDevelopment,
})

export interface CaptureContext {
  distinctId: string
  email: string | null
  platform: string
  appVersion: string
  isPreviewBuild: boolean
}

interface CaptureDeps {
  config: CaptureConfig
  /** Null while nobody is signed in: nothing is sent without a name. */
  getContext(): CaptureContext | null
  fetch: HttpFetch
  now(): number
}

/** An absent value is left out; null says that there is none. */
export const sanitizeProperties = (properties: AnalyticsProperties = {}): AnalyticsProperties =>
  Object.fromEntries(Object.entries(properties).filter(([, value]) => value !== undefined))

/**
 * The override matters in development only: it can't turn a packaged build off. A key or host of
 * mere spaces counts as missing.
 */
function isPosthogCaptureEnabled({ key, host, isDevelopment, developmentOverride }: CaptureConfig): boolean {
  const override = developmentOverride.trim().toLowerCase()
  const allowed = !isDevelopment || override === 'true' || override === '1'
  return allowed && key.trim() !== '' && host.trim() !== ''
}

function captureUrl({ host, allowedOrigins }: CaptureConfig): string | null {
  const origin = URL.canParse(host.trim()) ? new URL(host.trim()).origin : ''
  return allowedOrigins.includes(origin) ? origin + CAPTURE_PATH : null
}

export type PosthogCapture = ReturnType<typeof createPosthogCapture>

/** Posts events from the core itself, for when no window is there to do it. Both tell whether a request began. */
export function createPosthogCapture({ config, getContext, fetch, now }: CaptureDeps) {
  function capture(event: string, properties?: AnalyticsProperties): boolean {
    const url = isPosthogCaptureEnabled(config) ? captureUrl(config) : null
    // The context is asked for only once there is an address to send to.
    const context = url && getContext()
    if (!context) return false
    const { platform, distinctId, email, appVersion, isPreviewBuild } = context
    try {
      // The caller's properties come last and so win over the ones set here. They are sanitized
      // first, since an undefined value would otherwise overwrite a good one. JSON.stringify
      // throws on a cycle or a bigint, which is why the body is built inside the try.
      const body = JSON.stringify({
        api_key: config.key.trim(),
        event,
        distinct_id: distinctId,
        properties: buildSharedAnalyticsProperties(
          { platform, windowKind: 'none' },
          {
            $lib: isPreviewBuild ? 'wembrix-voice-macos-preview' : 'wembrix-voice-macos',
            app_version: appVersion,
            is_internal_user: isInternalEmail(email, config.internalEmailDomains),
            ...sanitizeProperties(properties),
          },
        ),
        timestamp: new Date(now()).toISOString(),
      })
      const headers = { 'Content-Type': 'application/json' }
      const signal = AbortSignal.timeout(POSTHOG_CAPTURE_TIMEOUT_MS)
      // The catch is needed because nobody awaits this promise: a failed request would otherwise
      // surface as an unhandled rejection. So true means that the request began, not that it
      // arrived.
      fetch(url, { method: 'POST', headers, body, signal }).catch(() => {})
      return true
    } catch {
      return false
    }
  }

  return {
    capture,
    // Name and message go out under two names each, and a property of the caller with the same
    // name replaces them.
    captureException(error: unknown, properties?: AnalyticsProperties): boolean {
      const { name, message } = normalizeError(error)
      return capture('$exception', {
        $exception_message: message,
        error_message: message,
        $exception_type: name,
        error_name: name,
        ...sanitizeProperties(properties),
      })
    },
  }
}
