import type { HttpFetch } from '../../../platform/http'
import { withoutEndSlash } from '../../../shared/address'

const SONIOX_WARMUP_MIN_INTERVAL_MS = 20_000

/** The service's address is a whole origin, so that one on this machine can do without encryption. */
export function speechEndpoints(speechUrl: string) {
  const origin = withoutEndSlash(speechUrl)
  return { websocket: `${origin.replace(/^http/, 'ws')}/transcribe-websocket`, warmUp: `${origin}/` }
}

/**
 * Has name and route at hand before a take needs them. A websocket would do more, but the service counts how many
 * are open at a time.
 */
export function createConnectionWarmUp(url: string, fetch: HttpFetch, now: () => number) {
  let lastAt = Number.NEGATIVE_INFINITY
  return function warmSonioxConnection(): void {
    if (now() - lastAt < SONIOX_WARMUP_MIN_INTERVAL_MS) return
    lastAt = now()
    void fetch(url, { method: 'HEAD' }).catch(() => {})
  }
}
