// The speech service takes only short-lived keys, which the backend hands to whoever is signed in.

import { asRecord, type Fields, textOrEmpty, textOrNull } from '../backend/read'
import { type ApiFetch, type ApiResponse, buildHeaders } from '../backend/request'
import { MINUTE_MS } from '../durations'
import { errorText } from '../error-text'
import { parseJson } from '../json'
import { QuotaExceededError } from './quota-error'

/** The longest that a key is used, whatever its own lifetime. */
const FRONTEND_SONIOX_TOKEN_CACHE_MS = 30 * MINUTE_MS
/** A take that starts with a key must still be able to end with it. */
const SONIOX_KEY_EXPIRY_BUFFER_MS = 90_000
const SONIOX_TOKEN_INFLIGHT_JOIN_MS = 5000
const DEFAULT_LIFETIME_SECONDS = 1800
const NO_ALLOWANCE = 'Insufficient weekly allowance and credits for this transcription'
const KEY_FIELDS = ['api_key', 'token', 'temporaryApiKey', 'temporary_api_key', 'access_token']

export interface TemporaryKey {
  apiKey: string
  /** Epoch milliseconds until which the same key is handed out again. */
  validUntilMs: number
}

interface TemporaryKeyRequest {
  apiFetch: ApiFetch
  /** Without a slash at the end. */
  backendBaseUrl: string
  /** Not sent: it keeps the key of one account from the next. */
  userUid?: string | null
  /** A key that the speech service no longer takes. */
  refusedKey?: string
}

/** Hands out keys from one cache; a process makes it once. */
export function createTemporaryKeys(now = () => Date.now()) {
  const cache = new Map<string, TemporaryKey>()
  const pending = new Map<string, { key: Promise<TemporaryKey>; startedAt: number }>()

  /** Callers that come close together share one request. Failures are never kept. */
  return async function fetchSonioxTemporaryToken(request: TemporaryKeyRequest): Promise<TemporaryKey> {
    const { apiFetch, backendBaseUrl, userUid, refusedKey } = request
    if (!backendBaseUrl) throw new Error('Backend server is not configured (missing backendUrl).')
    const owner = `${backendBaseUrl}\0${userUid?.trim() ?? ''}`

    const cached = cache.get(owner)
    if (cached && cached.apiKey !== refusedKey && now() < cached.validUntilMs) return cached
    cache.delete(owner)
    const other = pending.get(owner)
    if (other && now() - other.startedAt < SONIOX_TOKEN_INFLIGHT_JOIN_MS) return other.key

    const own = { key: requestKey(apiFetch, backendBaseUrl, now), startedAt: now() }
    pending.set(owner, own)
    try {
      const key = await own.key
      cache.set(owner, key)
      return key
    } catch (error) {
      // The account has changed its mind about an earlier key too.
      if (error instanceof QuotaExceededError || error instanceof SignedOutError) cache.delete(owner)
      throw error
    } finally {
      if (pending.get(owner) === own) pending.delete(owner)
    }
  }
}

class SignedOutError extends Error {}

async function requestKey(apiFetch: ApiFetch, baseUrl: string, now: () => number): Promise<TemporaryKey> {
  const reply = await apiFetch(`${baseUrl}/soniox/token`, { method: 'GET', headers: buildHeaders() }).catch(
    (error) => {
      throw readsAsQuota(error) ? quotaError({}) : error
    },
  )
  const text = await reply.text().catch(() => '')
  refuseFailures(reply, text)

  const body = parse(text)
  const apiKey = KEY_FIELDS.map((field) => trimmed(body[field])).find(Boolean)
  if (!apiKey) throw new Error('Backend did not return a transcription API key.')
  const lifetime = body.expiresIn ?? body.expires_in
  const seconds = Number.isFinite(lifetime) ? (lifetime as number) : DEFAULT_LIFETIME_SECONDS
  const usableMs = Math.max(0, seconds * 1000 - SONIOX_KEY_EXPIRY_BUFFER_MS)
  return { apiKey, validUntilMs: now() + Math.min(usableMs, FRONTEND_SONIOX_TOKEN_CACHE_MS) }
}

function refuseFailures({ ok, status }: ApiResponse, text: string): void {
  if (status === 402) throw quotaError(parse(text))
  if (status === 401) throw new SignedOutError('Session expired or unauthorized. Please sign in again.')
  if (ok) return
  const details = text ? ` (${text.slice(0, 280)})` : ''
  throw new Error(`Failed to fetch transcription token: HTTP ${status}${details}`)
}

function readsAsQuota(error: unknown): boolean {
  return /402|weekly allowance|weekly limit/i.test(errorText(error))
}

function quotaError(body: Fields): QuotaExceededError {
  const data = fields(body.data)
  const used = number(data.used) ?? number(data.weeklyUsed) ?? 0
  return new QuotaExceededError({
    used: Number(used.toFixed(3)),
    limit: number(data.limit) ?? number(data.weeklyLimit) ?? 0,
    plan: textOrNull(data.plan) ?? textOrNull(data.subscription) ?? '',
    message: trimmed(body.message) || NO_ALLOWANCE,
    resetsAt: trimmed(data.resetsAt) || trimmed(body.resetsAt) || null,
  })
}

const parse = (body: string): Fields => fields(parseJson(body))
const fields = (value: unknown): Fields => asRecord(value) ?? {}
const number = (value: unknown) => (typeof value === 'number' ? value : undefined)
const trimmed = (value: unknown) => textOrEmpty(value).trim()
