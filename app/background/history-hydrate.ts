// Brings the takes that the account made elsewhere into the history of this device.

import type { HistoryRecord } from '../../main/ipc/schemas'
import { toBackendUserUid } from '../../shared/account/uid'
import { type ApiFetch, buildHeaders } from '../../shared/backend/request'
import { backendUrl, settings } from '../../shared/build-settings'
import { countWords } from '../../shared/credits/balance'
import { errorText } from '../../shared/error-text'
import { useAuth } from '../api/session/auth'
import { upsertHistoryRecordsFromServer } from '../api/takes/client'
import { getOnboardingTranscriptionUids } from '../api/takes/demo-takes'
import { useOncePerUser } from './once-per-user'
import { isNumber, isText, listOf, nullable, oneOf, optional, recordOf } from './shape'

export const PAGE_LIMIT = 50

interface ServerText {
  toneName: string
  processText: string
  rawWords?: string | null
  voiceCommand?: string | null
  createdAt: string
}

export interface ServerTake {
  userUid?: string
  uid: string
  appName?: string
  packageId?: string
  platform?: string
  type?: 'dictate' | 'polish' | 'voice_command' | null
  processesTexts?: ServerText[]
  createdAt?: string
}

interface ServerPage {
  items: ServerTake[]
  total?: number
}

const isServerText = recordOf({
  toneName: isText,
  processText: isText,
  rawWords: nullable(isText),
  voiceCommand: nullable(isText),
  createdAt: isText,
})
const isServerTake = recordOf({
  id: optional(isText),
  userUid: optional(isText),
  uid: isText,
  appName: optional(isText),
  packageId: optional(isText),
  platform: optional(isText),
  type: nullable(oneOf('dictate', 'polish', 'voice_command')),
  processesTexts: optional(listOf(isServerText)),
  createdAt: optional(isText),
})
const isAnswer = recordOf({
  message: optional(isText),
  data: recordOf({
    items: listOf(isServerTake),
    total: optional(isNumber),
    limit: optional(isNumber),
    skip: optional(isNumber),
  }),
})

const trimmed = (text: string | null | undefined): string => text?.trim() ?? ''

/** Null for what is not this user's, or holds no text. */
export function mapApiItemToHistory(item: ServerTake, expectedOwner: string): HistoryRecord | null {
  const uid = trimmed(item.uid)
  const userId = toBackendUserUid(item.userUid ?? expectedOwner)
  const texts = item.processesTexts ?? []
  if (!uid || !userId || userId !== expectedOwner || texts.length === 0) return null

  const appLabel = trimmed(item.appName)
  const processedTexts = texts
    .map((text) => ({
      toneName: trimmed(text.toneName) || 'Unknown',
      processedText: text.processText,
      appLabel,
      createdAt: trimmed(text.createdAt) || trimmed(item.createdAt) || new Date().toISOString(),
    }))
    .sort((a, b) => (Date.parse(a.createdAt) || 0) - (Date.parse(b.createdAt) || 0))
  const command = texts.find((text) => trimmed(text.rawWords) || trimmed(text.voiceCommand))
  // The backend keeps no spoken words: the first text that came of them stands in.
  const rawTranscript = processedTexts[0]!.processedText.trim()
  return {
    uid,
    userId,
    sourceType: item.type === 'polish' ? 'selected_text' : 'transcript',
    type: item.type ?? undefined,
    rawTranscript,
    rawWordCount: countWords(rawTranscript),
    rawWPM: 0,
    processedWordCount: countWords(processedTexts.at(-1)!.processedText),
    processedWPM: 0,
    appName: appLabel || 'Unknown',
    packageId: trimmed(item.packageId),
    platform: trimmed(item.platform),
    durationSeconds: 0,
    processedTexts,
    voiceCommandRaw: trimmed(command?.rawWords) || undefined,
    voiceCommandName: trimmed(command?.voiceCommand) || undefined,
    createdAt: trimmed(item.createdAt) || processedTexts[0]!.createdAt,
    synced: true,
  }
}

export type HydrateResult = { ok: true; count: number } | { ok: false; count: 0; error: string }

/** Stores all pages or none: half a history would look like all of it. */
export async function hydrateTranscriptionHistoryFromBackend({
  apiFetch,
  userUid,
  isCurrent = () => true,
}: {
  apiFetch: ApiFetch
  userUid: string
  /** False once somebody else may have signed in: their history must not get these takes. */
  isCurrent?(): boolean
}): Promise<HydrateResult> {
  const failed = (error: string): HydrateResult => ({ ok: false, count: 0, error })
  const owner = toBackendUserUid(userUid)
  if (!owner) return failed('no_user')
  if (!settings.backendUrl.trim()) return failed('missing_backend_url')

  try {
    const onboarding = getOnboardingTranscriptionUids()
    const records: HistoryRecord[] = []
    const seen = new Set<string>()
    let total: number | undefined
    for (let skip = 0; ; ) {
      const page = await fetchPage(apiFetch, skip)
      if (typeof page === 'string') return failed(page)
      if (Number.isFinite(page.total)) total = page.total
      const fresh = page.items.filter(({ uid }) => !seen.has(uid))
      for (const item of fresh) {
        seen.add(item.uid)
        const record = onboarding.has(trimmed(item.uid)) ? null : mapApiItemToHistory(item, owner)
        if (record) records.push(record)
      }
      skip += page.items.length
      // Whoever gives the same page again would do so for ever.
      if (fresh.length === 0) break
      if (page.items.length < PAGE_LIMIT || (total !== undefined && skip >= total)) break
    }
    if (!isCurrent()) return failed('superseded')
    await upsertHistoryRecordsFromServer(records)
    return { ok: true, count: records.length }
  } catch (error) {
    return failed(errorText(error))
  }
}

/** The page, or what was wrong with it. */
async function fetchPage(apiFetch: ApiFetch, skip: number): Promise<ServerPage | string> {
  const response = await apiFetch(backendUrl(`/transcription/history?limit=${PAGE_LIMIT}&skip=${skip}`), {
    headers: buildHeaders(),
  })
  if (!response.ok) {
    const body = await response.text().catch(() => '')
    return `http_${response.status}:${body.slice(0, 120)}`
  }
  const answer: unknown = await response.json().catch(() => null)
  return isAnswer(answer) ? (answer as { data: ServerPage }).data : 'invalid_response'
}

export function useTranscriptionHistoryHydrate(): void {
  const { apiFetch } = useAuth()
  useOncePerUser(async (userUid, isCurrent) => {
    const { ok } = await hydrateTranscriptionHistoryFromBackend({ apiFetch, userUid, isCurrent })
    return ok
  })
}
