import { beforeEach, expect, it, vi } from 'vitest'
import type { FrontmostContext } from './messages'
import { createPolishPreview, type PolishPreviewDeps } from './polish-preview'

let sent: [string, unknown][]
let reply: { status: number; body: unknown }
let posted: { url: string; body: Record<string, unknown> } | undefined
let deps: PolishPreviewDeps

beforeEach(() => {
  sent = []
  posted = undefined
  reply = { status: 200, body: { data: { cleanedTranscript: 'Polished.', tone: 'Formal' } } }
  deps = {
    backendBaseUrl: 'https://api.test/',
    clientKey: '',
    isPackaged: false,
    getCookie: () => 'session',
    getUserId: () => 'ada',
    fetch: vi.fn(async (url, init) => {
      posted = { url: String(url), body: JSON.parse(String(init?.body)) }
      const { status, body } = reply
      return { ok: status === 200, status, statusText: '', headers: {}, body: JSON.stringify(body) }
    }),
    // The prefix is cut off so that expectations can name a channel briefly, as in 'error'.
    send: ({ channel, payload }) => sent.push([channel.replace('widget-bridge:', ''), payload]),
    getFrontmostContext: async () => null,
    captureAnalytics: vi.fn(),
    chargePolish: vi.fn(),
    history: {
      get: vi.fn(async () => null),
      appendVariant: vi.fn(async () => {}),
      save: vi.fn(async () => {}),
    },
  }
})

/**
 * Builds a new preview from whatever `deps` holds at that moment, so a test may replace the whole
 * object. The empty historyUid keeps history out of it until a test passes one.
 */
const preview = (more = {}) =>
  createPolishPreview(deps)({ toneId: 'formal', text: 'rough text', requestId: 'r', historyUid: '', ...more })
const outcome = () => vi.mocked(deps.captureAnalytics).mock.calls[0]?.[1].outcome

// The columns are name, HTTP status, reply body, error message, final text and outcome; an
// undefined error means that no error message may be sent. The first row has "weekly limit" inside
// the polished text and must still count as applied.
it.each([
  [
    'a polished text',
    200,
    { data: { cleanedTranscript: 'Our weekly limit is high.' } },
    undefined,
    'Our weekly limit is high.',
    'applied',
  ],
  [
    'an empty answer',
    200,
    { data: { cleanedTranscript: ' ' } },
    "Wembrix couldn't polish that. Please try again.",
    'rough text',
    'failed',
  ],
  ['no credits', 402, {}, 'Weekly limit reached', '', 'blocked_credits'],
  [
    'an allowance in figures',
    200,
    { data: { cleanedTranscript: 'a', weeklyRemaining: 0 } },
    'Weekly limit reached',
    '',
    'blocked_credits',
  ],
  [
    'a refusal in words',
    500,
    { error: 'Insufficient weekly words' },
    'Weekly limit reached',
    '',
    'blocked_credits',
  ],
  ['a failure with a message', 500, { message: 'Busy' }, 'Busy', 'rough text', 'failed'],
  ['a failure without one', 503, {}, 'Preview failed (HTTP 503)', 'rough text', 'failed'],
])('answers %s', async (_, status, body, error, text, result) => {
  reply = { status, body }
  await preview()
  // Comparing the whole list also fixes the order: started, then a possible error, then finished.
  expect(sent).toEqual([
    ['processing-started', { requestId: 'r' }],
    ...(error ? [['error', { requestId: 'r', message: error }]] : []),
    ['processing-finished', { requestId: 'r', text }],
  ])
  expect(outcome()).toBe(result)
  expect(deps.chargePolish).toHaveBeenCalledTimes(result === 'applied' ? 1 : 0)
})

it('gives the text back when the backend is out of reach, or when there is none', async () => {
  deps.fetch = async () => {
    throw new TypeError('fetch failed')
  }
  await preview()
  expect(sent.slice(1)).toEqual([
    ['error', { requestId: 'r', message: 'Preview failed: TypeError: fetch failed' }],
    ['processing-finished', { requestId: 'r', text: 'rough text' }],
  ])

  // A packaged application with an ftp address has no usable origin, so the URL builder throws
  // before fetch is reached, and the text still comes back.
  deps = { ...deps, isPackaged: true, backendBaseUrl: 'ftp://x', fetch: vi.fn() }
  await preview()
  expect(deps.fetch).not.toHaveBeenCalled()
  expect(sent.at(-1)).toEqual(['processing-finished', { requestId: 'r', text: 'rough text' }])
})

it('tells the page of the browser that the text stands in, and of no other', async () => {
  // 'Firefox' and 'firefox' match because case is ignored, and the context's spelling is the one
  // posted. The missing url becomes null.
  deps.getFrontmostContext = async () =>
    ({ isBrowser: true, bundleId: 'Firefox', hostname: 'mail.test' }) as FrontmostContext
  await preview({ packageId: 'firefox', platform: 'linux' })
  expect(posted).toMatchObject({
    url: 'https://api.test/transcription?os=linux',
    body: { browserTabDetection: { packageId: 'Firefox', hostname: 'mail.test', url: null } },
  })
  // The browser is still in front, but the text comes from 'Editor', so the tab is left out. With
  // no platform given, os becomes macos.
  await preview({ packageId: 'Editor' })
  expect(posted?.url).toContain('os=macos')
  expect(posted?.body).not.toHaveProperty('browserTabDetection')
})

it('keeps the result with the take it belongs to', async () => {
  await preview({ historyUid: 'h' })
  expect(deps.history.save).toHaveBeenCalledWith(
    expect.objectContaining({
      uid: 'h',
      userId: 'local',
      rawWordCount: 2,
      processedTexts: [expect.objectContaining({ toneName: 'Formal', processedText: 'Polished.' })],
    }),
  )
  // Whatever is not null counts as an existing record and leads to appendVariant instead of save;
  // its contents are not read, so an empty object will do.
  vi.mocked(deps.history.get).mockResolvedValue({} as never)
  await preview({ historyUid: 'h' })
  expect(deps.history.appendVariant).toHaveBeenCalledWith(
    'h',
    expect.objectContaining({ toneName: 'Formal' }),
  )
})

it('keeps the result under the name that the account has for it, so that it is there once', async () => {
  reply.body = { data: { cleanedTranscript: 'Polished.', tone: 'Formal', uid: 'row' } }
  await preview({ historyUid: 'h' })
  expect(deps.history.save).toHaveBeenCalledWith(expect.objectContaining({ uid: 'row' }))
})

it('keeps, charges and shows nothing of somebody who has signed out meanwhile', async () => {
  // Not awaited yet: the call runs up to its first await and has already read 'ada' when the next
  // line changes the user.
  const polishing = preview({ historyUid: 'h' })
  deps.getUserId = () => 'noah'
  await polishing
  expect(deps.history.save).not.toHaveBeenCalled()
  expect(deps.chargePolish).not.toHaveBeenCalled()
  expect(sent.at(-1)).toEqual(['processing-finished', { requestId: 'r', text: '' }])
})
