/*
 * Checks the two ways an event can go, to the main window or by a request from the core, and the
 * properties it carries. The real capture code runs on a fake fetch, so the tests see the address
 * and the body as they would be sent. The last tests call the property builders and the email
 * check directly.
 */
import { expect, test, vi } from 'vitest'
import type { HttpFetch } from '../../../platform/http'
import { isInternalEmail } from '../../../shared/analytics/internal-email'
import { notePublicNames } from '../../../shared/tones/public-names'
import { createRuntimeAnalytics } from './analytics'
import { type CaptureConfig, type CaptureContext, createPosthogCapture } from './capture'
import { buildFocusedAppAnalytics, buildInsertionOutcomeAnalytics, buildToneAnalytics } from './properties'

/**
 * The spaces around the key and the path after the host are there on purpose: the key has to be
 * trimmed, and only the origin of the host may be used.
 */
const config: CaptureConfig = {
  key: ' key ',
  host: 'https://events.example/anything',
  allowedOrigins: ['https://events.example'],
  internalEmailDomains: ['maker.example'],
  isDevelopment: false,
  developmentOverride: '',
}
/**
 * The address has spaces and a capital letter and must still be recognized as internal.
 */
const person: CaptureContext = {
  distinctId: 'user_a',
  email: ' Someone@Maker.example ',
  platform: 'linux',
  appVersion: '1.0.0',
  isPreviewBuild: false,
}

function setUp({
  hosted = false,
  context = person,
  ...changes
}: Partial<CaptureConfig> & { hosted?: boolean; context?: CaptureContext | null } = {}) {
  const fetch = vi.fn(async (_url: string, _init: { body: string }) => {})
  const posthog = createPosthogCapture({
    config: { ...config, ...changes },
    getContext: () => context,
    fetch: fetch as unknown as HttpFetch,
    // Time zero gives the timestamp 1970-01-01T00:00:00.000Z expected below.
    now: () => 0,
  })
  // The returned value plays the main window's answer: true means that it took the event, and the
  // core must not post it again.
  const sendToPage = vi.fn(() => hosted)
  const posted = () => fetch.mock.calls.map(([url, { body }]) => ({ url, ...JSON.parse(body) }))
  return { analytics: createRuntimeAnalytics({ sendToPage, posthog }), sendToPage, posted }
}

test('the main window records events when there is one', () => {
  const { analytics, sendToPage, posted } = setUp({ hosted: true })
  // The null has to survive and the undefined has to go, as the expected calls below show.
  analytics.capture('dictation_started', { app: null, gone: undefined })
  analytics.captureException(new Error('broken'), { source: 'x' })
  expect(posted()).toEqual([])
  expect(sendToPage.mock.calls).toEqual([
    [{ type: 'analytics', kind: 'capture', name: 'dictation_started', properties: { app: null } }],
    [{ type: 'analytics', kind: 'exception', name: 'broken', properties: { source: 'x' } }],
  ])
})

test('without a window the core posts them itself, under the name of the user', () => {
  const { analytics, posted } = setUp()
  // Makes Neutral a name that may be sent. To my boss is not noted, and the posted event has to
  // lack it.
  notePublicNames(['Neutral'])
  // The event's own platform wins over that of the context. The undefined app_version must not
  // wipe out the 1.0.0 that the context supplies.
  analytics.capture('dictation_started', {
    platform: 'own',
    app_version: undefined,
    tone_label: 'To my boss',
    default_tone_label: 'Neutral',
  })
  analytics.captureException('  broken ')
  const [event, exception] = posted()
  expect(event).toMatchObject({
    url: 'https://events.example/i/v0/e/',
    api_key: 'key',
    distinct_id: 'user_a',
    timestamp: '1970-01-01T00:00:00.000Z',
    properties: {
      platform: 'own',
      window_kind: 'none',
      app_version: '1.0.0',
      is_internal_user: true,
      default_tone_label: 'Neutral',
    },
  })
  expect(event.properties).not.toHaveProperty('tone_label')
  expect(exception).toMatchObject({ event: '$exception', properties: { $exception_message: 'broken' } })
})

// Each row changes a single condition of a setup that otherwise sends, so a request in any of them
// points to the check that failed.
test.each([
  ['nobody is signed in', { context: null }],
  ['the host is none of ours', { host: 'https://elsewhere.example' }],
  ['the host is no address', { host: 'events' }],
  ['there is no key', { key: ' ' }],
  ['this is a development build', { isDevelopment: true }],
])('nothing is sent when %s', (_, changes) => {
  const { analytics, posted } = setUp(changes)
  analytics.capture('event')
  expect(posted()).toEqual([])
})

test('only the exact domain of an address is internal', () => {
  const domains = ['maker.example']
  // A subdomain of an internal domain doesn't count, nor does a text that is the domain alone
  // without a name and an @ before it.
  expect(isInternalEmail('a@sub.maker.example', domains)).toBe(false)
  expect(isInternalEmail('maker.example', domains)).toBe(false)
})

test('apps, styles and pastes are described alike in every event', () => {
  expect(buildFocusedAppAnalytics(null, 'linux')).toMatchObject({ app_label: 'Unknown', is_browser: false })
  // The label of the first style is the id of the second. Looking up b must therefore find the
  // style with that id, not the one with that label.
  const tones = [
    { id: 'a', label: 'b', description: '', promptKeywords: [] },
    { id: 'b', label: 'Plain', description: '', promptKeywords: [] },
  ]
  expect(buildToneAnalytics(tones, 'b', 'a')).toMatchObject({ tone_id: 'b', default_tone_label: 'b' })
  // A value that matches no style is reported as a label without an id.
  expect(buildToneAnalytics(tones, 'Gone', null)).toMatchObject({ tone_id: undefined, tone_label: 'Gone' })
  // Clipboard only is told apart although success is true as well. A result that says nothing
  // about verification counts as a plain auto_paste; only an explicit false makes it unverified.
  expect(
    [null, { success: true, clipboardOnly: true }, { success: true }, { success: true, verified: false }].map(
      (result) => buildInsertionOutcomeAnalytics(result).paste_mode,
    ),
  ).toEqual(['failed', 'clipboard_only', 'auto_paste', 'auto_paste_unverified'])
})
