// Microphone, accessibility and speech recognition: what the user has granted, kept fresh while they change it
// in the system's settings, and asked for where the system lets an application ask.

import type { Platform } from '../../../platform'
import type { PermissionItem, PermissionKind, PermissionStatus, PermissionsSnapshot } from '../../ipc/schemas'
import { toDesktopPlatform } from '../platform-word'

const PERMISSIONS_CACHE_TTL_MS = 10_000
const SPEECH_PERMISSION_CACHE_TTL_MS = 60_000
const MONITORING_PERIOD_MS = 10_000
const SECOND_LOOK_MS = 1000

export interface PermissionsDeps {
  platform: Pick<Platform, 'name' | 'can' | 'permissions' | 'app'>
  /** Asks the speech program, which may take seconds; with `prompt` it waits for the user. */
  checkSpeechAuthorization(options: { prompt: boolean }): Promise<PermissionStatus>
  /** Nobody is prompted for anything before they have signed in. */
  isSessionValid(): Promise<boolean>
  broadcast(permissions: PermissionsSnapshot): void
  /** The overlay from which the application is dragged into the system's list. */
  showGrantHelper(onGranted: () => void): Promise<void>
}

const UNSUPPORTED: PermissionItem = { status: 'unsupported', canRequest: false }
const UNKNOWN: PermissionItem = { status: 'unknown', canRequest: false }

export type DesktopPermissions = ReturnType<typeof createPermissions>

/**
 * The closure holds the shared state: the last snapshot, the text last sent to the windows, the
 * read under way and the speech answer, which is kept longer than the rest because getting it is
 * slow.
 */
export function createPermissions({ platform, ...deps }: PermissionsDeps) {
  const supported = platform.can.permissions
  // `text` is the snapshot as JSON, so that two snapshots can be compared as strings.
  let cached: { snapshot: PermissionsSnapshot; text: string; readAt: number } | null = null
  let lastPushed = ''
  let inFlight: Promise<PermissionsSnapshot> | null = null
  let speech: { item: PermissionItem; readAt: number } | null = null
  let monitoring: NodeJS.Timeout | undefined

  function getMicrophonePermission(): PermissionItem {
    if (!supported) return UNSUPPORTED
    try {
      const status = platform.permissions.microphone()
      // Only an undecided microphone can be asked for: 'denied' gives false here.
      return { status, canRequest: status === 'not-determined' }
    } catch {
      return UNKNOWN
    }
  }

  // Reads the platform directly, without the cache, which lets `hasAccessibilityPermission` answer
  // at once. The platform says only yes or no, so a user who was never asked also shows as
  // 'denied'.
  function readAccessibilityPermission(): PermissionItem {
    if (!supported) return UNSUPPORTED
    try {
      return platform.permissions.isTrustedForAccessibility()
        ? { status: 'granted', canRequest: false }
        : { status: 'denied', canRequest: true }
    } catch {
      return UNKNOWN
    }
  }

  // A check that fails is stored as 'unknown' like any other answer, so it too is kept for a
  // minute rather than repeated at each refresh.
  async function askSpeech(prompt: boolean): Promise<PermissionItem> {
    const status = await deps.checkSpeechAuthorization({ prompt }).catch(() => 'unknown' as const)
    speech = { item: { status, canRequest: status === 'not-determined' }, readAt: Date.now() }
    return speech.item
  }

  async function getSpeechPermission(): Promise<PermissionItem> {
    if (!supported) return UNSUPPORTED
    // The answer costs a program of its own: what nobody can take away is asked for once.
    if (speech?.item.status === 'granted' && !platform.can.speechConsent) return speech.item
    // An answer from 0 serves until 59,999 ms; at 60,000 the program runs again. A forced refresh
    // respects this as well.
    if (speech && Date.now() - speech.readAt < SPEECH_PERMISSION_CACHE_TTL_MS) return speech.item
    return askSpeech(false)
  }

  async function readSnapshot(): Promise<PermissionsSnapshot> {
    return {
      platform: toDesktopPlatform(platform.name),
      microphone: getMicrophonePermission(),
      accessibility: readAccessibilityPermission(),
      speech: await getSpeechPermission(),
      talkKey: supported ? platform.permissions.talkKeyReach() : 'everywhere',
    }
  }

  function push(snapshot: PermissionsSnapshot, text: string): void {
    // Forced refreshes come every few seconds while monitoring, and this keeps the windows from
    // hearing the same state again.
    if (text === lastPushed) return
    lastPushed = text
    deps.broadcast(snapshot)
  }

  // Without `force` the caller gets a snapshot younger than 10 seconds, or joins the read under
  // way. With it a new read starts even beside a running one. A changed snapshot is pushed whether
  // or not `broadcast` is set.
  function refresh({ force = false, broadcast = false } = {}): Promise<PermissionsSnapshot> {
    if (!force) {
      if (cached && Date.now() - cached.readAt < PERMISSIONS_CACHE_TTL_MS)
        return Promise.resolve(cached.snapshot)
      if (inFlight) return inFlight
    }
    const read = readSnapshot()
      .then((snapshot) => {
        const text = JSON.stringify(snapshot)
        const changed = text !== cached?.text
        cached = { snapshot, text, readAt: Date.now() }
        if (broadcast || changed) push(snapshot, text)
        return snapshot
      })
      .finally(() => {
        // A forced refresh may have put its own read here meanwhile, and an older read that ends
        // must not clear that one.
        if (inFlight === read) inFlight = null
      })
    inFlight = read
    return read
  }

  const refreshAll = () => refresh({ force: true, broadcast: true })
  // For the timer and the event handlers, which await nothing: a rejection would otherwise go
  // unhandled.
  const refreshInBackground = () => void refreshAll().catch(() => {})

  return {
    getMicrophonePermission,
    refreshPermissionsSnapshot: refresh,
    getPermissionsSnapshot: () => refresh(),

    /** Answers at once unless forced: a paste never waits for the speech program. */
    async hasAccessibilityPermission({ force = false } = {}): Promise<boolean> {
      if (force) return (await refresh({ force: true })).accessibility.status === 'granted'
      // Renews the cache for later callers; the answer below doesn't depend on it.
      void refresh().catch(() => {})
      return readAccessibilityPermission().status === 'granted'
    },

    async requestPermission(kind: PermissionKind): Promise<PermissionsSnapshot> {
      const current = await refreshAll()
      // Accessibility has no prompt here: `openPermissionSettings` is the way to it.
      if (kind === 'accessibility' || current[kind].status === 'granted') return current
      // A session check that fails counts as not signed in, so no prompt appears.
      if (!(await deps.isSessionValid().catch(() => false))) return current
      if (supported) {
        if (kind === 'microphone') await platform.permissions.askForMicrophone().catch(() => false)
        else await askSpeech(true)
      }
      // Reads the outcome of the prompt. For speech, `askSpeech` has just stored it, so the
      // program needn't run a second time.
      return refreshAll()
    },

    async openPermissionSettings(kind: PermissionKind): Promise<boolean> {
      if (!supported || !(await platform.permissions.openSettings(kind).catch(() => false))) return false
      // The overlay is of use only while access is missing. It gets the refresh as its callback,
      // so that a grant reaches the windows without waiting for the timer.
      if (kind === 'accessibility' && readAccessibilityPermission().status !== 'granted') {
        void deps.showGrantHelper(refreshInBackground).catch(() => {})
      }
      // The user may change it at once, or a moment later.
      const look = () => {
        // Otherwise an answer up to a minute old would hide what the user has just changed.
        if (kind === 'speech') speech = null
        refreshInBackground()
      }
      look()
      setTimeout(look, SECOND_LOOK_MS)
      return true
    },

    startPermissionMonitoring(): void {
      // A second start while the timer runs does nothing, so there is one interval at a time.
      if (!supported || monitoring) return
      platform.app.onActivate(refreshInBackground)
      platform.app.onWindowFocused(refreshInBackground)
      monitoring = setInterval(refreshInBackground, MONITORING_PERIOD_MS)
      // The interval fires for the first time only after 10 seconds.
      refreshInBackground()
    },
    stopPermissionMonitoring(): void {
      clearInterval(monitoring)
      monitoring = undefined
    },
  }
}
