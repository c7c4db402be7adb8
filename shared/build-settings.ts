// What a build fixes: where the outside services are and how to speak to them. A release build defines
// BUILD_SETTINGS and nothing can change it afterwards. A run from a checkout uses the local services, and may
// replace single values: the core by its environment, the page by what the core hands it.

import { withoutEndSlash } from './address'

export interface Settings {
  /** Base URL of the backend; its origin is the only one that ever gets the session. */
  backendUrl: string
  /** Base URL of the web site: sign-in, checkout, surveys. */
  webSiteUrl: string
  /** Origin of the real-time speech-to-text service, `https` or, on this machine, `http`. */
  speechUrl: string
  /** Sent as `X-API-KEY` by the core. The page never holds it. */
  backendClientKey: string
  /** Product analytics are off while the key or the host is empty. */
  analyticsKey: string
  analyticsHost: string
  analyticsOrigins: string[]
  /** "true" or "1" lets the core of a run from a checkout send events too. */
  analyticsInDevelopment: string
  /** People with these e-mail domains are marked as internal in analytics. */
  internalEmailDomains: string[]
  /** Recordings are uploaded to hosts with this ending only; empty refuses every host. */
  audioUploadHostSuffix: string
  /** Hosts under which an uploaded recording may be read afterwards. */
  audioContentHosts: string[]
  /** "true" or "1" lets people buy talk time. */
  paymentsEnabled: string
  /** Where people write about bills and refunds. */
  supportEmail: string
  /** Announcements, slides and their pictures. */
  staticContentUrl: string
  /** Where embedded videos come from, in place of the video service; empty in a release. */
  videoFrameUrl: string
  /** Where releases are announced; empty: there are no updates. */
  releaseFeedUrl: string
  /** The key that every release is signed with (base64 of its raw 32 bytes, ed25519). */
  releasePublicKey: string
}

/** One program may stand in for all outside services. */
export const servicesAt = (url: string) => ({
  backendUrl: url,
  webSiteUrl: url,
  speechUrl: url,
  staticContentUrl: url,
  videoFrameUrl: url,
})

const development: Settings = {
  ...servicesAt('http://127.0.0.1:8000'),
  backendClientKey: '',
  analyticsKey: '',
  analyticsHost: '',
  analyticsOrigins: [],
  analyticsInDevelopment: '',
  internalEmailDomains: [],
  audioUploadHostSuffix: '',
  audioContentHosts: [],
  paymentsEnabled: 'true',
  supportEmail: 'support@wembrix.example',
  releaseFeedUrl: '',
  releasePublicKey: '',
}

declare const BUILD_SETTINGS: Settings | undefined

function replaced(): Partial<Settings> {
  const text = typeof process === 'undefined' ? undefined : process.env?.WEMBRIX_SETTINGS
  if (text) return JSON.parse(text)
  return (globalThis as { WEMBRIX_SETTINGS?: Partial<Settings> }).WEMBRIX_SETTINGS ?? {}
}

export const settings: Settings =
  typeof BUILD_SETTINGS === 'undefined' ? { ...development, ...replaced() } : BUILD_SETTINGS

/** What the page may know: everything but the key that the core adds to each call. */
export function pageSettings(): Omit<Settings, 'backendClientKey'> {
  const { backendClientKey: _, ...rest } = settings
  return rest
}

/** An endpoint of the backend. */
export const backendUrl = (path: string): string => withoutEndSlash(settings.backendUrl) + path

/** A page of the web site. */
export const webSiteUrl = (path: string): string => withoutEndSlash(settings.webSiteUrl) + path

/** A file of the content host. */
export const staticContentUrl = (path: string): string => withoutEndSlash(settings.staticContentUrl) + path
