// Text selected in another application, rewritten in a style picked in the widget's bubble. The widget always
// gets a text back, so that it never sits waiting.

import type { HttpFetch, HttpReply } from '../../../platform/http'
import { readTimeZone } from '../../../platform/time-zone'
import { applyTimezoneHeader, buildHeaders } from '../../../shared/backend/request'
import { buildNewTranscriptionHistoryEntry } from '../../../shared/history/entry'
import { parseJson } from '../../../shared/json'
import { DEFAULT_BACKEND_URL } from '../../backend/fetch/auth-fetch'
import type { HistoryRecord, ProcessedText } from '../../ipc/schemas'
import { WIDGET_BRIDGE_CHANNELS } from './channels'
import type { FrontmostContext, MessageToWidget } from './messages'

/**
 * URL.protocol includes the colon, so the entries need it as well.
 */
const ALLOWED_PROTOCOLS = ['http:', 'https:']
/**
 * Compared with lowercased text, so a new entry must be in lower case to match.
 */
const WEEKLY_LIMIT_WORDS = ['weekly limit', 'weekly allowance', 'insufficient weekly']
const LOCAL_USER_ID = 'local'

/**
 * An empty requestId leaves the id out of the messages, and an empty historyUid means that the
 * result is not kept in history.
 */
export interface TonePreviewRequest {
  toneId: string
  text: string
  requestId: string
  historyUid: string
  appName?: string
  packageId?: string
  platform?: string
}

/**
 * These are read at the time of use, not copied at creation; getUserId in particular is asked
 * before and after the request.
 */
export interface PolishPreviewDeps {
  backendBaseUrl: string
  clientKey: string
  isPackaged: boolean
  getCookie(): string
  getUserId(): string | null
  fetch: HttpFetch
  send(message: MessageToWidget): void
  getFrontmostContext(timeoutMs: number): Promise<FrontmostContext | null>
  captureAnalytics(event: string, properties: Record<string, unknown>): void
  /** The runtime charges the account for it. */
  chargePolish(billedText: string): void
  history: {
    get(uid: string): Promise<HistoryRecord | null>
    appendVariant(uid: string, variant: ProcessedText): Promise<unknown>
    save(record: HistoryRecord): Promise<unknown>
  }
}

/**
 * Parsed JSON that nobody has checked, hence unknown throughout. The text, tone and uid may stand
 * at the top or under `data`; readPolished prefers `data`.
 */
interface Reply {
  uid?: unknown
  cleanedTranscript?: unknown
  tone?: unknown
  message?: unknown
  error?: unknown
  data?: {
    /** The backend's history row. */
    uid?: unknown
    cleanedTranscript?: unknown
    tone?: unknown
    message?: unknown
    error?: unknown
    credits?: { canMakeNextRequest?: unknown }
    weeklyLimit?: unknown
    weeklyUsed?: unknown
    weeklyRemaining?: unknown
  }
}

const asText = (value: unknown): string | null => (typeof value === 'string' ? value : null)

/** The one origin that may get the session; null when a packaged application has none configured. */
function getAllowedBackendOrigin(baseUrl: string, isPackaged: boolean): string | null {
  const base = baseUrl.trim()
  const url = URL.canParse(base) ? new URL(base) : null
  if (url && ALLOWED_PROTOCOLS.includes(url.protocol)) return url.origin
  return isPackaged ? null : new URL(DEFAULT_BACKEND_URL).origin
}

function buildValidatedBackendUrl(
  origin: string | null,
  path: string,
  query: Record<string, string> = {},
): URL {
  // This lands in the catch of preview, so the widget gets an error message and its own text back.
  if (!origin) throw new Error('No backend is configured')
  const url = new URL(path, origin)
  // An absolute path would replace the origin in the URL constructor, and the session cookie would
  // then go to another host. This comparison stops that.
  if (url.origin !== origin) throw new Error(`Blocked widget bridge backend origin: ${url.origin}`)
  for (const [name, value] of Object.entries(query)) url.searchParams.set(name, value)
  return url
}

function isWeeklyLimit(status: number, reply: Reply | undefined, raw: string, cleaned: string): boolean {
  const { data } = reply ?? {}
  // The status decides alone, so a 402 with the body {} is enough.
  if (status === 402) return true
  // Having no next request does not void the text that came with this one, so this counts only
  // when the answer is blank.
  if (data?.credits?.canMakeNextRequest === false && !cleaned.trim()) return true
  if (
    [data?.weeklyLimit, data?.weeklyUsed, data?.weeklyRemaining].some((value) => typeof value === 'number')
  ) {
    return true
  }
  const texts = [reply?.message, data?.message, reply?.error, data?.error].filter((text) => asText(text))
  // A polished text may itself speak of a weekly limit, so the raw reply counts only when there is none.
  const failed = status < 200 || status > 299 || !cleaned.trim()
  // With status 500 and the error 'Insufficient weekly words', the lowercased text contains
  // 'insufficient weekly' and counts as the limit. For a good answer the raw body stays out, and
  // only the message and error fields are searched.
  const said = [...texts, ...(failed ? [raw] : [])].join(' ').toLowerCase()
  return WEEKLY_LIMIT_WORDS.some((words) => said.includes(words))
}

/** What became of the text, or what to say instead. */
type Polished =
  | { text: string; tone: string; uid: string }
  | { problem: string; outcome: 'blocked_credits' | 'failed'; details?: Record<string, unknown> }

/**
 * Turns a reply into either a text or a problem. The limit is checked first because a 402 is also
 * not ok and would otherwise be reported as an ordinary failure, with the rough text given back.
 */
function readPolished({ ok, status, body }: HttpReply): Polished {
  const reply = parseJson(body) as Reply | undefined
  // With ??, an empty string under `data` wins over a text at the top level and ends as an empty
  // answer; just a missing or non-string value falls through.
  const text = asText(reply?.data?.cleanedTranscript) ?? asText(reply?.cleanedTranscript) ?? ''
  if (isWeeklyLimit(status, reply, body, text)) {
    return { problem: 'Weekly limit reached', outcome: 'blocked_credits' }
  }
  if (!ok) {
    // Here || is used, so a blank message also gives way to the status: 503 with {} reads 'Preview
    // failed (HTTP 503)'.
    const problem = asText(reply?.message)?.trim() || `Preview failed (HTTP ${status})`
    return { problem, outcome: 'failed', details: { http_status: status, error: problem } }
  }
  // An empty answer is a failure, too: nobody has asked for the text to go.
  if (!text.trim()) {
    const problem = "Wembrix couldn't polish that. Please try again."
    return { problem, outcome: 'failed', details: { error: 'empty' } }
  }
  // A missing or blank name becomes '', which lets the callers fall back with ||: to toneId for
  // the tone and to historyUid for the uid.
  const name = (field: 'tone' | 'uid') =>
    (asText(reply?.data?.[field]) ?? asText(reply?.[field]))?.trim() ?? ''
  return { text, tone: name('tone'), uid: name('uid') }
}

export function createPolishPreview(deps: PolishPreviewDeps) {
  // Describes the page in front, or gives null when there is no browser or neither an address nor
  // a host is known.
  function browserTab(context: FrontmostContext | null, packageId: string | undefined) {
    if (!context?.isBrowser || !(context.url || context.hostname)) return null
    const { bundleId, url, windowTitle, hostname } = context
    // Compared only when both names are known. Without this, text selected in one application
    // would be sent along with the page of a browser that happens to be in front.
    if (packageId && bundleId && bundleId.toLowerCase() !== packageId.toLowerCase()) return null
    return {
      packageId: bundleId ?? packageId ?? null,
      url: url ?? null,
      windowTitle: windowTitle ?? null,
      hostname: hostname ?? null,
    }
  }

  async function post(request: TonePreviewRequest): Promise<HttpReply> {
    const { text, toneId, appName, packageId, platform } = request
    const origin = getAllowedBackendOrigin(deps.backendBaseUrl, deps.isPackaged)
    // A missing or blank platform is sent as macos.
    const url = buildValidatedBackendUrl(origin, '/transcription', { os: platform?.trim() || 'macos' })
    const headers = buildHeaders({ json: true })
    const cookie = deps.getCookie()
    if (cookie) headers.Cookie = cookie
    if (deps.clientKey.trim()) headers['X-API-KEY'] = deps.clientKey.trim()
    // The tab is an extra: when the lookup rejects, the request goes out without it instead of
    // failing.
    const tab = browserTab(await deps.getFrontmostContext(600).catch(() => null), packageId)
    return deps.fetch(url, {
      method: 'POST',
      headers: applyTimezoneHeader(headers, readTimeZone()),
      body: JSON.stringify({
        rawTranscript: text,
        appName: appName ?? 'Unknown',
        sttSource: 'none',
        toneFromFrontend: toneId,
        isSelectedText: true,
        type: 'polish',
        ...(appName && { appLabel: appName }),
        ...(packageId && { packageId }),
        ...(platform && { platform }),
        ...(tab && { browserTabDetection: tab }),
      }),
    })
  }

  async function keep(
    request: TonePreviewRequest,
    toneName: string,
    polished: { text: string; uid: string },
  ): Promise<void> {
    // These defaults go into the history entry alone; post applies its own to the request.
    const { historyUid, text, appName = 'Unknown', packageId = '', platform = 'macos' } = request
    const entry = buildNewTranscriptionHistoryEntry(
      {
        // The account has the text already: under another name it would stand in History twice.
        uid: polished.uid || historyUid,
        sourceType: 'selected_text',
        originalTranscript: text,
        cleanedTranscript: polished.text,
        tone: toneName,
        appLabel: appName,
      },
      { userId: LOCAL_USER_ID, appName, packageId, platform, durationSeconds: 0 },
    )
    // Only a text that the account has no name for stands there under this one.
    if (await deps.history.get(historyUid))
      await deps.history.appendVariant(historyUid, entry.processedTexts[0]!)
    else await deps.history.save(entry)
  }

  // Sends processing-started, asks the backend, and ends in `finish` on the paths of both try and
  // catch. What finish carries depends on the end: the polished text, the original after a
  // failure, or '' after a blocked allowance or a change of user.
  return async function preview(request: TonePreviewRequest): Promise<void> {
    const { toneId, text, historyUid, appName = 'Unknown', packageId, platform = 'macos' } = request
    // Read before the first await, so that it names the user who asked. After the reply it is
    // compared with the current one.
    const userId = deps.getUserId()
    const id = request.requestId ? { requestId: request.requestId } : {}
    const fail = (message: string) =>
      deps.send({ channel: WIDGET_BRIDGE_CHANNELS.ERROR, payload: { ...id, message } })
    const finish = (result: string) =>
      deps.send({ channel: WIDGET_BRIDGE_CHANNELS.PROCESSING_FINISHED, payload: { ...id, text: result } })
    // The details are spread last, so they can add to the common properties or replace them.
    const report = (outcome: string, details: Record<string, unknown> = {}) =>
      deps.captureAnalytics('style_applied', {
        usage_context: 'bubble_polish',
        surface: 'widget_bubble',
        selected_tone_id: toneId,
        tone_id: toneId,
        app_label: appName,
        app_package_id: packageId,
        app_platform: platform,
        raw_char_count: text.length,
        outcome,
        ...details,
      })

    deps.send({
      channel: WIDGET_BRIDGE_CHANNELS.PROCESSING_STARTED,
      ...(request.requestId && { payload: { requestId: request.requestId } }),
    })
    try {
      // A network failure or a missing backend throws here and goes to the catch, past
      // readPolished and its report.
      const reply = await post(request)
      // The text is no business of whoever has signed in since.
      if (deps.getUserId() !== userId) return finish('')
      const polished = readPolished(reply)
      if ('problem' in polished) {
        report(polished.outcome, polished.details)
        fail(polished.problem)
        // A blocked allowance gives back '', while a plain failure gives back the original, so the
        // selected text is not lost.
        return finish(polished.outcome === 'blocked_credits' ? '' : text)
      }
      const toneName = polished.tone || toneId
      report('applied', { tone_label: toneName, polished_char_count: polished.text.length })
      // The charge is for the text that was sent in, not for the polished one, whose length may
      // differ.
      deps.chargePolish(text)
      // A history failure is swallowed because the polish is already charged; reaching the catch
      // would send an error and the rough text instead. It is awaited, so the widget gets its text
      // after the write has settled.
      if (historyUid) await keep(request, toneName, polished).catch(() => {})
      finish(polished.text)
    } catch (error) {
      fail(`Preview failed: ${error}`)
      finish(text)
    }
  }
}
