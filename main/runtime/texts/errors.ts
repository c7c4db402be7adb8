import { billingMode } from '../../../shared/credits/balance'
import type { DesktopPlatform, TranscriptionMode } from '../../ipc/schemas'
import { buildQuotaToastFromRuntimeError } from './quota'
import { GENERIC_FAILURE_TOAST } from './texts'

type Rules = readonly (readonly [phrases: readonly string[], outcome: string])[]

const firstMatch = (text: string, rules: Rules): string | undefined =>
  rules.find(([phrases]) => phrases.some((phrase) => text.includes(phrase)))?.[1]

const BUSY: Rules = [
  [
    ['rate limit', 'too many requests', 'http 429', 'status 429'],
    'Wembrix is busy right now. Try again in a moment.',
  ],
]

const MICROPHONE: Rules = [
  [
    ['microphone permission was denied', 'notallowederror'],
    'Microphone access is off. Turn it on in System Settings to use dictation.',
  ],
  [
    ['no microphone device was found', 'notfounderror'],
    'Your microphone disconnected. Reconnect it or pick another in Settings.',
  ],
  [
    ['microphone is already in use', 'notreadableerror'],
    'Another app is using your microphone. Close it, then try again.',
  ],
]

const BASIC: Rules = [
  [
    ['speech recognition permission', 'speech recognition is restricted'],
    'Basic needs speech recognition access. Turn it on in Settings → Permissions.',
  ],
  [
    ['speech recognition is still pending'],
    'Speech recognition access is still being set up. Try again in a moment.',
  ],
  [['apple speech'], 'Basic is unavailable right now. Try again, or switch to Pro.'],
]

/** Why the speech engine failed, in the user's words; null when its error doesn't tell. */
export function explainEngineError(error: string | null, mode: TranscriptionMode): string | null {
  const text = error?.toLowerCase() ?? ''
  const rules =
    billingMode(mode) === 'everyday' ? [...BUSY, ...MICROPHONE, ...BASIC] : [...BUSY, ...MICROPHONE]
  return buildQuotaToastFromRuntimeError(text) ?? firstMatch(text, rules) ?? null
}

/** What the user reads when the speech engine fails; null for a blank error. */
export const normalizeTranscriptionRuntimeErrorToast = (
  error: string | null,
  mode: TranscriptionMode,
): string | null => (error?.trim() ? (explainEngineError(error, mode) ?? GENERIC_FAILURE_TOAST) : null)

const ERROR_TYPES: Rules = [
  [['weekly limit', 'weekly allowance', '402'], 'quota_exceeded'],
  [['rate limit', 'too many requests', '429'], 'rate_limited'],
  [['permission', 'notallowederror'], 'permission_denied'],
  [['no microphone', 'notfounderror'], 'device_not_found'],
  [['already in use', 'notreadableerror'], 'device_in_use'],
  [['connect', 'timeout', 'timed out', 'websocket'], 'connection_failed'],
]

/** The kind of failure, for analytics. */
export function classifyTranscriptionError(error: string | null, hasQuotaRecord: boolean): string {
  if (hasQuotaRecord) return 'quota_exceeded'
  return firstMatch(error?.toLowerCase() ?? '', ERROR_TYPES) ?? 'unknown'
}

export function isPastePermissionError(error: string | null | undefined): boolean {
  const text = error?.toLowerCase() ?? ''
  return ['accessibility', 'not allowed to send keystrokes', 'osascript is not allowed'].some((phrase) =>
    text.includes(phrase),
  )
}

const pasteKey = (platform: DesktopPlatform) => (platform === 'macos' ? 'Cmd+V' : 'Ctrl+V')

export const buildManualPasteToastMessage = (
  error: string | null | undefined,
  platform: DesktopPlatform,
): string => error?.trim() || `Click a text box and press ${pasteKey(platform)} to paste.`

export const buildUnverifiedPasteToastMessage = (platform: DesktopPlatform): string =>
  `Text was sent, but I couldn't verify the insert. If nothing appeared, press ${pasteKey(platform)}.`
