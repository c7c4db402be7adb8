/*
 * Joins sign-in, the session check and the authenticated fetch around one shared fetch that also
 * notes when the network is back. The authenticated fetch asks auth for the cookie on each call,
 * and a refusal sets off a new session check. Readers of the backend can get by with a base
 * address and a fetch.
 */
import { join } from 'node:path'
import type { Platform } from '../../platform'
import { type HttpFetch, httpFetch } from '../../platform/http'
import { withoutEndSlash } from '../../shared/address'
import { settings } from '../../shared/build-settings'
import type { RuntimeLog } from '../../shared/log'
import { createAuthClient } from '../backend/auth/client'
import { createNewcomers } from '../backend/auth/newcomers'
import { createSessionCheck } from '../backend/auth/session-check'
import { watchSession } from '../backend/auth/session-watch'
import { createAuthFetch, createBackendApiFetch } from '../backend/fetch/auth-fetch'
import type { OpenLink } from '../shell/links'

/** Who is signed in, and the way to the backend in their name. */
export function createBackend(deps: {
  platform: Pick<Platform, 'encryption' | 'network'>
  /** The user-data folder. */
  folder: string
  openLink: OpenLink
  log: RuntimeLog
}) {
  const { platform, folder, openLink, log } = deps
  // A request begun offline and answered all the same proves that there is a connection. Any
  // status counts, even a 500, while a request that throws never reaches the note.
  const fetch: HttpFetch = async (...request) => {
    // What was asked before the network went may still be answered.
    const isProof = !platform.network.isOnline()
    const reply = await httpFetch(...request)
    if (isProof) platform.network.noteAnswer()
    return reply
  }
  const newcomers = createNewcomers()
  const auth = createAuthClient({
    backendUrl: settings.backendUrl,
    webSiteUrl: settings.webSiteUrl,
    clientKey: settings.backendClientKey,
    sessionFile: () => join(folder, 'session.bin'),
    encryption: platform.encryption,
    openExternal: openLink,
    admit: newcomers.admit,
    fetch,
    now: Date.now,
    log,
  })
  const session = createSessionCheck(auth)
  watchSession(auth, session)
  const authFetch = createAuthFetch({
    backendBaseUrl: settings.backendUrl,
    clientKey: settings.backendClientKey,
    getCookie: auth.getCookie,
    fetch,
    // Not awaited, so the refused reply goes back to its caller while the check is still running.
    onUnauthorized: () => void session.checkSession(),
  })
  // An empty address becomes null, so one test tells whether there is a backend to ask.
  const backend = {
    baseUrl: withoutEndSlash(settings.backendUrl) || null,
    apiFetch: createBackendApiFetch(authFetch),
  }
  return { auth, newcomers, session, authFetch, backend }
}
export type CoreBackend = ReturnType<typeof createBackend>
