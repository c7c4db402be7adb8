// Every backend request of a screen goes through the core, which alone holds the session.

import { withoutEndSlash } from '../../shared/address'
import {
  type ApiFetch,
  applyTimezoneHeader,
  NO_WORD,
  resolveLocalTimezone,
} from '../../shared/backend/request'
import { backendUrl } from '../../shared/build-settings'
import { isNavigatorOffline, isRequestTimeoutError, proveOnline, withRequestTimeout } from './connectivity'
import { getOfflineMessage, isLikelyOfflineError, UserFacingError } from './errors'
import { notifyOffline } from './offline-notice'
import { createOutageWatch } from './outage'

const REQUEST_CEILING_MS = 90_000
export const REACHABILITY_TIMEOUT_MS = 2500
/**
 * Limit for the request that finds the end of an outage. It is generous, for poor networks: nothing on the screen waits
 * for it.
 */
const RETURN_TIMEOUT_MS = 10_000

/** A response with one of these statuses may not have a body. */
const EMPTY_STATUSES = [101, 103, 204, 205, 304]

const sessionInvalidListeners = new Set<() => void>()

/** Calls back when the backend has answered 401 to a request of this window. */
export function subscribeSessionInvalid(listener: () => void): () => void {
  const entry = () => listener()
  sessionInvalidListeners.add(entry)
  return () => void sessionInvalidListeners.delete(entry)
}

export function notifySessionInvalid(): void {
  for (const listener of [...sessionInvalidListeners]) {
    try {
      listener()
    } catch {
      // A listener that fails does not keep the others from hearing it.
    }
  }
}

function arrayBufferToBase64(buffer: ArrayBuffer): string {
  const bytes = new Uint8Array(buffer)
  let binary = ''
  // In slices: a call takes only so many arguments.
  for (let at = 0; at < bytes.length; at += 32_768) {
    binary += String.fromCharCode(...bytes.subarray(at, at + 32_768))
  }
  return btoa(binary)
}

export function normalizeApiResponse(value: unknown): Response {
  if (value instanceof Response) return value
  const answer = value as Record<string, unknown> | null
  if (typeof answer?.json === 'function' && typeof answer.text === 'function') return value as Response
  if (typeof answer?.status !== 'number') throw new Error('Invalid apiFetch response shape.')
  const body = typeof answer.body === 'string' && !EMPTY_STATUSES.includes(answer.status) ? answer.body : null
  return new Response(body, {
    status: answer.status,
    statusText: typeof answer.statusText === 'string' ? answer.statusText : '',
    headers: typeof answer.headers === 'object' && answer.headers ? (answer.headers as HeadersInit) : {},
  })
}

function toHeaderRecord(headers: HeadersInit | undefined): Record<string, string> | undefined {
  if (headers instanceof Headers || Array.isArray(headers)) return Object.fromEntries(headers)
  return headers as Record<string, string> | undefined
}

const quoted = (text: string): string =>
  `"${text.replace(/["\r\n]/g, (character) => encodeURIComponent(character))}"`

/** Encodes a form by hand, because the web view gives out none that holds a file. */
function encodeForm(form: FormData): Blob {
  const boundary = `form-${crypto.randomUUID()}`
  const parts = [...form].flatMap(([name, value]) => {
    const file =
      typeof value === 'string'
        ? ''
        : `; filename=${quoted(value.name)}\r\nContent-Type: ${value.type || 'application/octet-stream'}`
    return [
      `--${boundary}\r\nContent-Disposition: form-data; name=${quoted(name)}${file}\r\n\r\n`,
      value,
      '\r\n',
    ]
  })
  return new Blob([...parts, `--${boundary}--\r\n`], { type: `multipart/form-data; boundary=${boundary}` })
}

async function sendAuthFetch(target: RequestInfo | URL, init: RequestInit = {}): Promise<Response> {
  const authFetch = window.conveyor.auth?.authFetch
  if (!authFetch) {
    const headers = applyTimezoneHeader(Object.fromEntries(new Headers(init.headers)), resolveLocalTimezone())
    return fetch(target, { ...init, headers })
  }

  const url = target instanceof Request ? target.url : String(target)
  const { method, body } = init
  const headers = toHeaderRecord(init.headers)
  if (!(body instanceof FormData)) {
    const text = typeof body === 'string' ? { body } : {}
    return normalizeApiResponse(await authFetch(url, { method, headers, ...text }))
  }
  const form = encodeForm(body)
  const binaryBodyBase64 = arrayBufferToBase64(await form.arrayBuffer())
  const multipart = { ...headers, 'Content-Type': form.type }
  return normalizeApiResponse(await authFetch(url, { method, headers: multipart, binaryBodyBase64 }))
}

let proof: Promise<boolean> | null = null

/** Asks the backend whether there is a network, once for all who want to know. Without one, the core says so at once. */
function isAnswering(): Promise<boolean> {
  proof ??= withRequestTimeout(
    // An answer that comes too late for these still counts for whoever asks next.
    sendAuthFetch(backendUrl('/'), { method: 'HEAD' }).then(proveOnline),
    REACHABILITY_TIMEOUT_MS,
  )
    .then(
      () => true,
      () => false,
    )
    .finally(() => {
      proof = null
    })
  return proof
}

/**
 * Sends a request through the core. It resolves with any HTTP status, and rejects only when the backend was not
 * reached or took too long.
 */
export async function invokeAuthFetch(
  target: RequestInfo | URL,
  init?: RequestInit & { onLate?(): void },
): Promise<Response> {
  const silent = init?.method?.toUpperCase() === 'HEAD'
  if (isNavigatorOffline() && !(await isAnswering())) {
    // The cache takes a window that opens without a network for connected, and would not notice its return.
    if (!silent) awaitBackend()
    if (!silent) notifyOffline()
    throw new UserFacingError(getOfflineMessage())
  }
  try {
    const answer = sendAuthFetch(target, init)
    const response = await withRequestTimeout(answer, REQUEST_CEILING_MS).catch((error) => {
      if (!init?.onLate || !isRequestTimeoutError(error)) throw error
      init.onLate()
      return answer
    })
    if (response.status === 401) notifySessionInvalid()
    if (!silent && isFromGateway(response)) awaitBackend()
    return response
  } catch (error) {
    if (!silent) awaitBackend()
    if (!silent && isLikelyOfflineError(error)) notifyOffline()
    throw error
  }
}

/**
 * Whether a gateway answered in the backend's place. Only the status tells: the answer to a HEAD request has no body.
 */
const isFromGateway = ({ status }: Response): boolean => status >= NO_WORD

const awaitBackend = createOutageWatch(() =>
  withRequestTimeout(invokeAuthFetch(backendUrl('/'), { method: 'HEAD' }), RETURN_TIMEOUT_MS).then(
    (response) => !isFromGateway(response),
    () => false,
  ),
)

export const apiFetch = invokeAuthFetch as (...request: Parameters<ApiFetch>) => Promise<Response>

export async function isBackendUnreachable(
  fetch: ApiFetch,
  baseUrl: string | null | undefined,
): Promise<boolean> {
  if (isNavigatorOffline()) return true
  const base = withoutEndSlash(baseUrl ?? '')
  if (!base) return false
  return withRequestTimeout(fetch(`${base}/`, { method: 'HEAD' }), REACHABILITY_TIMEOUT_MS).then(
    () => false,
    () => true,
  )
}
