// The one reading of account data. The backend's user record comes in several shapes: fields lie on the
// record, in its `user`, or in a `userData` of either, under camel-case or snake-case names.

import { asRecord, type Fields } from '../backend/read'
import { parseShortcutSettings, type ShortcutConfig } from '../hotkeys/account'
import { toBackendUserUid } from './uid'

export interface AccountInfo {
  user: {
    id: string
    name: string
    email: string
    image: string | null
    emailVerified: boolean
    plan: string
  }
  data: {
    about_yourself: string
    has_onboarded: boolean
    useOneKeyForBoth: boolean
    talkShortcut: ShortcutConfig
    dictationShortcut: ShortcutConfig
    outputLanguage: string
    defaultTone?: string
    firstName?: string
    lastName?: string
    sttModel?: string
    llmModel?: string
    appVersion?: string
    timezone?: string
    saveTranscriptionHistory: boolean
    /** Consent to audio analytics: without an explicit true nothing is uploaded. */
    saveAudio: boolean
    company_name?: string
    designation?: string
    age?: number
    social_links: string[]
    /** The backend's own spelling. */
    bubbleWidgtTooltip?: string
    persona?: string
    referralChannel?: string
    activeConfirmIntervalMinutes?: number
    /** When the user last answered each rating prompt. */
    ratingPromptActions?: Record<string, string>
  }
}

function getUserFieldContainers(payload: unknown): Fields[] {
  const top = asRecord(payload)
  if (!top) return []
  const user = asRecord(top.user)
  return [top, user, top.userData, top.user_data, user?.userData, user?.user_data]
    .map(asRecord)
    .filter((container) => container !== null)
}

const readString = (container: Fields, name: string): string | undefined =>
  typeof container[name] === 'string' ? container[name] : undefined

const readBoolean = (container: Fields, name: string): boolean | undefined =>
  typeof container[name] === 'boolean' ? container[name] : undefined

const readNumber = (container: Fields, name: string): number | undefined =>
  Number.isFinite(container[name]) ? (container[name] as number) : undefined

/** The first value that the reader accepts: container by container, in each one name by name. */
function pickFirst<T>(
  payload: unknown,
  names: string[],
  read: (container: Fields, name: string) => T | undefined,
): T | undefined {
  for (const container of getUserFieldContainers(payload)) {
    for (const name of names) {
      const value = read(container, name)
      if (value !== undefined) return value
    }
  }
  return undefined
}

const pickFirstString = (payload: unknown, names: string[]): string =>
  pickFirst(payload, names, readString) ?? ''

const pickFirstBoolean = (payload: unknown, names: string[], fallback = false): boolean =>
  pickFirst(payload, names, readBoolean) ?? fallback

const pickFirstNumber = (payload: unknown, names: string[]): number | undefined =>
  pickFirst(payload, names, readNumber)

const pickFirstDefined = (payload: unknown, names: string[]): unknown =>
  pickFirst(payload, names, (container, name) => container[name])

function pickFirstStringArray(payload: unknown, names: string[]): string[] {
  const list = pickFirst(payload, names, (container, name) =>
    Array.isArray(container[name]) ? container[name] : undefined,
  )
  return (list ?? []).filter((item) => typeof item === 'string')
}

function readRatingPromptActions(payload: Fields): Record<string, string> | undefined {
  const actions: [string, string][] = []
  for (const [promptId, entry] of Object.entries(asRecord(payload.ratings) ?? {})) {
    const lastActionAt = readString(asRecord(entry) ?? {}, 'lastActionAt')?.trim()
    if (lastActionAt) actions.push([promptId, lastActionAt])
  }
  return actions.length > 0 ? Object.fromEntries(actions) : undefined
}

export function normalizeAccountInfo(payload: unknown): AccountInfo | null {
  const top = asRecord(payload)
  if (!top) return null

  const text = (...names: string[]) => pickFirstString(payload, names)
  const optionalText = (...names: string[]) => text(...names) || undefined

  // The id alone is searched name by name: a proper uid anywhere beats a bare id nearby.
  const id = toBackendUserUid(text('userUid') || text('uid') || text('id'))
  const email = text('email')
  if (!id || !email) return null

  const firstName = optionalText('firstName', 'first_name')
  const lastName = optionalText('lastName', 'last_name')
  return {
    user: {
      id,
      name: [firstName, lastName].filter(Boolean).join(' ').trim() || text('name'),
      email,
      image: text('image') || null,
      emailVerified: pickFirstBoolean(payload, ['emailVerified', 'email_verified']),
      plan: text('plan').trim() || 'free',
    },
    data: {
      about_yourself: text('about_yourself'),
      has_onboarded: pickFirstBoolean(payload, ['has_onboarded', 'hasOnboarded']),
      ...parseShortcutSettings({
        useOneKeyForBoth: pickFirstDefined(payload, ['useOneKeyForBoth']),
        talkShortcut: pickFirstDefined(payload, ['talkShortcut']),
        dictationShortcut: pickFirstDefined(payload, ['dictationShortcut']),
      }),
      outputLanguage: text('outputLanguage'),
      defaultTone: optionalText('defaultTone', 'default_tone'),
      firstName,
      lastName,
      sttModel: optionalText('sttModel', 'stt_model'),
      llmModel: optionalText('llmModel', 'llm_model'),
      appVersion: optionalText('appVersion', 'app_version'),
      timezone: optionalText('timezone', 'time_zone'),
      saveTranscriptionHistory: pickFirstBoolean(
        payload,
        ['saveTranscriptionHistory', 'save_transcription_history'],
        true,
      ),
      saveAudio: pickFirstBoolean(payload, ['saveAudio', 'save_audio']),
      company_name: optionalText('company_name', 'companyName'),
      designation: optionalText('designation'),
      age: pickFirstNumber(payload, ['age']),
      social_links: pickFirstStringArray(payload, ['social_links', 'socialLinks']),
      bubbleWidgtTooltip: optionalText('bubbleWidgtTooltip', 'bubbleWidgetTooltip', 'bubble_widgt_tooltip'),
      persona: optionalText('persona'),
      referralChannel: optionalText('referralChannel', 'referral_channel'),
      activeConfirmIntervalMinutes: pickFirstNumber(payload, [
        'activeConfirmIntervalMinutes',
        'active_confirm_interval_minutes',
      ]),
      ratingPromptActions: readRatingPromptActions(top),
    },
  }
}

/**
 * Whether onboarding is done, or null when the account does not say. Unlike the account record, which reads a
 * missing flag as "no", both processes treat it as "yes" when they choose what to show.
 */
export function extractHasOnboarded(payload: unknown): boolean | null {
  return pickFirst(payload, ['has_onboarded', 'hasOnboarded'], readBoolean) ?? null
}
