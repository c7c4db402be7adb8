/*
 * Turns the build's settings into the rules that the platform session enforces: a content policy,
 * answers to permission requests, and headers added to requests and responses. Addresses are
 * reduced to origins first, and those that are missing or unreadable drop out of the lists.
 * Everything is handed over in one call, while permission requests are decided later, as they
 * come.
 */
import type { PermissionRequest, Platform } from '../../platform'
import type { Settings } from '../../shared/build-settings'

const VIDEO_FRAMES = ['https://www.youtube.com', 'https://www.youtube-nocookie.com']
/** The embedded player, its interface and the hosts that the videos come from. */
const VIDEO_HOSTS = [
  'www.youtube.com',
  'www.youtube-nocookie.com',
  'youtubei.googleapis.com',
  '*.youtubei.googleapis.com',
  '*.googlevideo.com',
]
const LOOPBACK = ['localhost', '127.0.0.1']

const originOf = (url: string) => (URL.canParse(url) ? new URL(url).origin : null)
/**
 * Drops what is missing or switched off and keeps the first of any duplicates, so that optional
 * sources can stand inline in the lists.
 */
const present = (values: (string | null | undefined | false)[]) => [
  ...new Set(values.filter((value): value is string => Boolean(value))),
]

/** The page's only content policy: its markup holds none. */
export function contentPolicy(settings: Settings, { development }: { development: boolean }): string {
  const staticContent = originOf(settings.staticContentUrl)
  const speech = originOf(settings.speechUrl)
  const connect = present([
    "'self'",
    originOf(settings.backendUrl),
    settings.audioUploadHostSuffix && `https://*.${settings.audioUploadHostSuffix.replace(/^\./, '')}`,
    staticContent,
    ...LOOPBACK.map((host) => `http://${host}:*`),
    originOf(settings.analyticsHost),
    ...settings.analyticsOrigins,
    speech?.replace(/^http/, 'ws'),
    speech,
    ...LOOPBACK.map((host) => `ws://${host}:*`),
  ])
  const directives = {
    'default-src': ["'self'"],
    'script-src': ["'self'", development && "'unsafe-inline'", "'wasm-unsafe-eval'", 'blob:'],
    'style-src': ["'self'", "'unsafe-inline'"],
    // Announcements bring their pictures and films from the static content host.
    'img-src': ["'self'", 'data:', 'res:', staticContent],
    'media-src': ["'self'", staticContent],
    'connect-src': connect,
    'frame-src': ["'self'", ...VIDEO_FRAMES, originOf(settings.videoFrameUrl)],
    'worker-src': ["'self'", 'blob:'],
    'object-src': ["'none'"],
    'base-uri': ["'self'"],
  }
  return Object.entries(directives)
    .map(([name, sources]) => [name, ...present(sources)].join(' '))
    .join('; ')
}

/** Sets what the pages of all windows may do. To be called before the first window exists. */
export function installSessionPolicy(
  { can, session, permissions }: Pick<Platform, 'can' | 'session' | 'permissions'>,
  settings: Settings,
): void {
  // The system is asked only while the user has not decided; an earlier refusal is answered
  // without a new question.
  async function mayUseMicrophone(): Promise<boolean> {
    const status = permissions.microphone()
    return status === 'not-determined' ? permissions.askForMicrophone() : status === 'granted'
  }
  async function decide({ permission, mediaTypes, fromAppPage }: PermissionRequest): Promise<boolean> {
    // Foreign content, such as an embedded player, may fill the screen and nothing more.
    if (!fromAppPage) return permission === 'fullscreen'
    // A media request without types might still mean the microphone, so it is treated as audio and
    // not waved through.
    const wantsAudio = permission === 'media' && (mediaTypes.length === 0 || mediaTypes.includes('audio'))
    return wantsAudio ? mayUseMicrophone() : true
  }
  if (can.permissions) session.handlePermissionRequests(decide)

  const policyFor = (development: boolean) => ({
    'Content-Security-Policy': contentPolicy(settings, { development }),
  })
  const staticContent = originOf(settings.staticContentUrl)
  // The development page gets the looser policy with inline scripts, the application's own page
  // never does. Answers from the static content host are opened to any origin, so that the page
  // can read what it fetches there.
  session.setResponseHeaders([
    { from: 'app-page', headers: policyFor(false) },
    { from: 'development-page', headers: policyFor(true) },
    ...(staticContent
      ? [{ from: { origin: staticContent }, headers: { 'Access-Control-Allow-Origin': '*' } }]
      : []),
  ])

  // The player refuses requests that don't say which site embeds it.
  const site = originOf(settings.webSiteUrl)
  // Without a readable site address the requests to the video hosts keep their own headers.
  if (site)
    session.setRequestHeaders([{ hosts: VIDEO_HOSTS, headers: { Origin: site, Referer: `${site}/` } }])
}
