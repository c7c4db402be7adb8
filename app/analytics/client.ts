// Product analytics of the window: one client, configured once, silent unless the build names a key and a host.

import {
  type AnalyticsProperties,
  buildSharedAnalyticsProperties,
} from '../../shared/analytics/shared-properties'
import { settings } from '../../shared/build-settings'

const ANALYTICS_DEFAULTS_VERSION = '2026-01-30'

const getAnalyticsToken = (): string | null => settings.analyticsKey.trim() || null
const getAnalyticsHost = (): string | null => settings.analyticsHost.trim() || null
export const isAnalyticsEnabled = (): boolean => Boolean(getAnalyticsToken() && getAnalyticsHost())

/** The word by which the backend knows this operating system, as far as the web view tells it. */
export function getOsForApiFromNavigator(): 'macos' | 'windows' | 'linux' {
  const platform = (navigator.platform ?? '').toLowerCase()
  if (platform.includes('mac')) return 'macos'
  if (platform.includes('win')) return 'windows'
  return platform.includes('linux') ? 'linux' : 'macos'
}

function getWindowKind(): 'main' | 'unknown' {
  const path = location.pathname.toLowerCase()
  return path === '/' || path.includes('/index') ? 'main' : 'unknown'
}

export const withSharedProperties = (properties?: AnalyticsProperties): AnalyticsProperties =>
  buildSharedAnalyticsProperties(
    { platform: getOsForApiFromNavigator(), windowKind: getWindowKind() },
    properties,
  )

type AnalyticsClient = typeof import('posthog-js/dist/module.no-external.js').default

/**
 * The text of the button that was just clicked, where the application itself has written it. All other texts may be what
 * a person wrote.
 */
let clickedText = ''
function noteClickedText({ target }: Event): void {
  const button = target instanceof Element ? target.closest('button') : null
  clickedText = (button?.closest('[data-own-text]') && button.textContent?.trim()) || ''
}

/** Only a build that wants analytics loads the library: it is as large as the rest of the page. */
async function start(key: string, host: string): Promise<AnalyticsClient> {
  const { default: posthog } = await import('posthog-js/dist/module.no-external.js')
  // It must hear of a click before the library does.
  document.addEventListener('click', noteClickedText, true)
  posthog.init(key, {
    api_host: host,
    defaults: ANALYTICS_DEFAULTS_VERSION,
    person_profiles: 'identified_only',
    capture_pageview: false,
    capture_pageleave: false,
    capture_heatmaps: false,
    disable_session_recording: true,
    persistence: 'localStorage+cookie',
    // What is clicked may hold anything that people wrote, and be a link to them.
    mask_all_text: true,
    mask_all_element_attributes: true,
    autocapture: {
      dom_event_allowlist: ['click', 'change', 'submit'],
      element_allowlist: ['a', 'button', 'form', 'input', 'select', 'textarea', 'label'],
      element_attribute_ignorelist: ['aria-label', 'data-attr-pii', 'data-sensitive'],
      capture_copied_text: false,
    },
    disable_external_dependency_loading: true,
    advanced_disable_flags: true,
    before_send(event) {
      if (!event || !hasAgreed) return null
      if (event.event === '$autocapture' && event.properties.$event_type === 'click' && clickedText)
        event.properties.$el_text = clickedText
      if (happenedAt) event.timestamp = happenedAt
      return event
    },
  })
  posthog.register(withSharedProperties())
  return posthog
}

type Use = (client: AnalyticsClient) => void

let client: Promise<AnalyticsClient> | null = null
let hasAgreed = false
let held: { use: Use; at: Date }[] = []
/** When that happened of which the library is being told: it may have waited for a sign-in since. */
let happenedAt: Date | null = null

/** To be called with whether a user is signed in: signing in agrees to the terms. Until then every event waits. */
export function setAgreement(agreed: boolean): void {
  hasAgreed = agreed
  if (!agreed) return
  const waiting = held
  held = []
  for (const { use, at } of waiting) withAnalyticsClient(use, at)
}

/**
 * Runs `use` as soon as the analytics client may be used and has loaded, in the order of the calls. While analytics are
 * off it never runs.
 */
export function withAnalyticsClient(use: Use, at = new Date()): void {
  const key = getAnalyticsToken()
  const host = getAnalyticsHost()
  if (!key || !host) return
  if (!hasAgreed) return void held.push({ use, at })
  client ??= start(key, host)
  const tell: Use = (posthog) => {
    happenedAt = at
    try {
      use(posthog)
    } finally {
      happenedAt = null
    }
  }
  client.then(tell).catch(() => {})
}

/** Records an event from code outside components; within them `useAnalytics` does it. */
export function captureAnalyticsEvent(event: string, properties?: AnalyticsProperties): void {
  withAnalyticsClient((client) => client.capture(event, withSharedProperties(properties)))
}

/** Sends the core a diagnostic line, which it doesn't keep. */
export function debugLog(message: string, details?: unknown): void {
  const line = {
    level: 'warn' as const,
    message,
    ...(details !== undefined && { details: JSON.stringify(details) }),
  }
  void window.conveyor.widget.widgetLog(line).catch(() => {})
}
