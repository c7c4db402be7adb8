// Text selected in another application, rewritten in a style picked in the widget's bubble. The widget always
// gets a text back, so that it never sits waiting.

import type { HttpFetch, HttpReply } from '../../../platform/http'
import { applyTimezoneHeader, buildHeaders } from '../../../shared/backend/request'
import { countWords } from '../../../shared/credits/balance'
import { parseJson } from '../../../shared/json'
import { DEFAULT_BACKEND_URL } from '../../backend/fetch/auth-fetch'
import type { HistoryRecord, ProcessedText } from '../../ipc/schemas'
import { WIDGET_BRIDGE_CHANNELS, type WidgetBridgeMessage } from './channels'
import type { FrontmostContext } from './frontmost'

const ALLOWED_PROTOCOLS = ['http:', 'https:']
const WEEKLY_LIMIT_WORDS = ['weekly limit', 'weekly allowance', 'insufficient weekly']
const LOCAL_USER_ID = 'local'

export interface TonePreviewRequest {
  toneId: string
  text: string
  requestId: string
  historyUid: string
  appName?: string
  packageId?: string
  platform?: string
}

export interface PolishPreviewDeps {
  backendBaseUrl: string
  clientKey: string
  isPackaged: boolean
  getCookie(): string
  getUserId(): string | null
  fetch: HttpFetch
  send(message: WidgetBridgeMessage): void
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
  if (!origin) throw new Error('No backend is configured')
  const url = new URL(path, origin)
  if (url.origin !== origin) throw new Error(`Blocked widget bridge backend origin: ${url.origin}`)
  for (const [name, value] of Object.entries(query)) url.searchParams.set(name, value)
  return url
}

function isWeeklyLimit(status: number, reply: Reply | undefined, raw: string, cleaned: string): boolean {
  const { data } = reply ?? {}
  if (status === 402) return true
  if (data?.credits?.canMakeNextRequest === false && !cleaned.trim()) return true
  if (
    [data?.weeklyLimit, data?.weeklyUsed, data?.weeklyRemaining].some((value) => typeof value === 'number')
  ) {
    return true
  }
  const texts = [reply?.message, data?.message, reply?.error, data?.error].filter((text) => asText(text))
  // A polished text may itself speak of a weekly limit, so the raw reply counts only when there is none.
  const failed = status < 200 || status > 299 || !cleaned.trim()
  const said = [...texts, ...(failed ? [raw] : [])].join(' ').toLowerCase()
  return WEEKLY_LIMIT_WORDS.some((words) => said.includes(words))
}

export function createPolishPreview(deps: PolishPreviewDeps) {
  function browserTab(context: FrontmostContext | null, packageId: string | undefined) {
    if (!context?.isBrowser || !(context.url || context.hostname)) return null
    const { bundleId, url, windowTitle, hostname } = context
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
    const url = buildValidatedBackendUrl(origin, '/transcription', { os: platform?.trim() || 'macos' })
    const headers = buildHeaders({ json: true })
    const cookie = deps.getCookie()
    if (cookie) headers.Cookie = cookie
    if (deps.clientKey.trim()) headers['X-API-KEY'] = deps.clientKey.trim()
    const tab = browserTab(await deps.getFrontmostContext(600).catch(() => null), packageId)
    return deps.fetch(url, {
      method: 'POST',
      headers: applyTimezoneHeader(headers),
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
    polished: string,
    backendUid: string,
  ): Promise<void> {
    const { historyUid, text, appName = 'Unknown', packageId = '', platform = 'macos' } = request
    const createdAt = new Date().toISOString()
    const variant = { toneName, processedText: polished.trim(), appLabel: appName || 'Unknown', createdAt }
    if (await deps.history.get(historyUid)) {
      await deps.history.appendVariant(historyUid, variant)
      return
    }
    await deps.history.save({
      // The account has the text already: under another name it would stand in History twice.
      uid: backendUid || historyUid,
      userId: LOCAL_USER_ID,
      sourceType: 'selected_text',
      rawTranscript: text.trim(),
      rawWordCount: countWords(text),
      rawWPM: 0,
      processedWordCount: countWords(polished),
      processedWPM: 0,
      appName: appName || 'Unknown',
      packageId,
      platform: platform || 'macos',
      durationSeconds: 0,
      processedTexts: [variant],
      createdAt,
      synced: false,
    })
  }

  return async function preview(request: TonePreviewRequest): Promise<void> {
    const { toneId, text, historyUid, appName, packageId, platform } = request
    const userId = deps.getUserId()
    const id = request.requestId ? { requestId: request.requestId } : {}
    const fail = (message: string) =>
      deps.send({ channel: WIDGET_BRIDGE_CHANNELS.ERROR, payload: { ...id, message } })
    const finish = (result: string) =>
      deps.send({ channel: WIDGET_BRIDGE_CHANNELS.PROCESSING_FINISHED, payload: { ...id, text: result } })
    const applied = (outcome: string, more: Record<string, unknown> = {}) =>
      deps.captureAnalytics('style_applied', {
        usage_context: 'bubble_polish',
        surface: 'widget_bubble',
        selected_tone_id: toneId,
        tone_id: toneId,
        app_label: appName || 'Unknown',
        app_package_id: packageId,
        app_platform: platform || 'macos',
        raw_char_count: text.length,
        outcome,
        ...more,
      })

    deps.send({
      channel: WIDGET_BRIDGE_CHANNELS.PROCESSING_STARTED,
      ...(request.requestId && { payload: id }),
    })
    try {
      const response = await post(request)
      const raw = response.body
      // The text is no business of whoever has signed in since.
      if (deps.getUserId() !== userId) return finish('')
      const reply = parseJson(raw) as Reply | undefined
      const cleaned = asText(reply?.data?.cleanedTranscript) ?? asText(reply?.cleanedTranscript) ?? ''

      if (isWeeklyLimit(response.status, reply, raw, cleaned)) {
        applied('blocked_credits')
        fail('Weekly limit reached')
        finish('')
        return
      }
      if (!response.ok) {
        const message = asText(reply?.message)?.trim() || `Preview failed (HTTP ${response.status})`
        applied('failed', { http_status: response.status, error: message })
        fail(message)
        finish(text)
        return
      }

      // Nobody asked for the text to go.
      if (!cleaned.trim()) {
        applied('failed', { error: 'empty' })
        fail("Wembrix couldn't polish that. Please try again.")
        finish(text)
        return
      }
      const toneName = (asText(reply?.data?.tone) ?? asText(reply?.tone))?.trim() || toneId
      applied('applied', { tone_label: toneName, polished_char_count: cleaned.length })
      deps.chargePolish(text)
      const backendUid = (asText(reply?.data?.uid) ?? asText(reply?.uid))?.trim() ?? ''
      if (historyUid) await keep(request, toneName, cleaned, backendUid).catch(() => {})
      finish(cleaned)
    } catch (error) {
      fail(`Preview failed: ${error}`)
      finish(text)
    }
  }
}
