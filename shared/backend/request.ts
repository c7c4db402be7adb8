// How both processes speak to the backend.

export const TIMEZONE_HEADER = 'x-timezone'

/** The page of a gateway or of a hotel's network: whatever status it comes with, the backend has said nothing. */
export const NO_WORD = 502

/** The part of `fetch` that backend readers use; core and window each bring their own. */
export type ApiFetch = (
  url: string | URL,
  init?: {
    method?: string
    headers?: Record<string, string>
    body?: unknown
    /** Set for a write that may follow an equal one at once. The window takes any other for a press too many. */
    isEachMeant?: boolean
    /** Set for what is paid for: called when its answer is late. The window gives up on any other by then. */
    onLate?(): void
  },
) => Promise<ApiResponse>

export interface ApiResponse {
  ok: boolean
  status: number
  headers?: Headers
  json(): Promise<unknown>
  text(): Promise<string>
}

export function buildHeaders({ json = false } = {}): Record<string, string> {
  return { Accept: 'application/json', ...(json && { 'Content-Type': 'application/json' }) }
}

export function resolveLocalTimezone(): string | null {
  try {
    return Intl.DateTimeFormat().resolvedOptions().timeZone.trim() || null
  } catch {
    return null
  }
}

/** Adds the time zone in place unless the caller has named one. */
export function applyTimezoneHeader(
  headers: Record<string, string>,
  zone: string | null,
): Record<string, string> {
  const named = Object.keys(headers).some((name) => name.toLowerCase() === TIMEZONE_HEADER)
  if (zone && !named) headers[TIMEZONE_HEADER] = zone
  return headers
}

/** The backend's word for an operating system. */
export function getOsForApi(platform?: string | null): 'macos' | 'windows' | 'linux' {
  const name = platform?.toLowerCase()
  return name === 'win32' ? 'windows' : name === 'linux' ? 'linux' : 'macos'
}

/** The `data` of a reply's envelope; a body that does not parse has none. */
export async function readData(response: ApiResponse): Promise<unknown> {
  const body = (await response.json().catch(() => null)) as { data?: unknown } | null
  return body?.data
}

export interface BackendPort {
  /** Without a slash at the end; null when no backend is configured. */
  baseUrl: string | null
  apiFetch: ApiFetch
}
