// The takes that the account keeps, as the backend lists them.

import * as z from 'zod/mini'
import type { HistoryRecord } from '../../../main/ipc/schemas'
import { toBackendUserUid } from '../../../shared/account/uid'
import { type ApiFetch, buildHeaders } from '../../../shared/backend/request'
import { backendUrl } from '../../../shared/build-settings'
import { countWords } from '../../../shared/credits/balance'
import { readAnswer } from '../../api/answer'
import { getOnboardingTranscriptionUids } from '../../api/takes/demo-takes'

const PAGE_LIMIT = 50

const accountText = z.object({
  toneName: z.string(),
  processText: z.string(),
  rawWords: z.nullish(z.string()),
  voiceCommand: z.nullish(z.string()),
  createdAt: z.string(),
})
const accountTake = z.object({
  userUid: z.optional(z.string()),
  uid: z.string(),
  appName: z.optional(z.string()),
  packageId: z.optional(z.string()),
  platform: z.optional(z.string()),
  type: z.nullish(z.enum(['dictate', 'polish', 'voice_command'])),
  processesTexts: z.optional(z.array(accountText)),
  createdAt: z.optional(z.string()),
})
export type AccountTake = z.infer<typeof accountTake>

const page = z.object({ items: z.array(accountTake), total: z.optional(z.number()) })

const trimmed = (text: string | null | undefined): string => text?.trim() ?? ''

/** Makes a take of this device out of one of the account; null when it is not this user's, or holds no text. */
export function mapApiItemToHistory(item: AccountTake, expectedOwner: string): HistoryRecord | null {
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
  // The backend does not keep the spoken words, so the first text that came of them stands in.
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

/**
 * Reads the account's takes page by page, newest first, without those of the set-up, for as long as the caller wants
 * more. Throws when a page can't be read.
 */
export async function* readAccountTakes(apiFetch: ApiFetch, owner: string): AsyncGenerator<HistoryRecord[]> {
  const seen = new Set<string>()
  let total: number | undefined
  for (let skip = 0; ; ) {
    const page = await fetchPage(apiFetch, skip)
    const practice = getOnboardingTranscriptionUids()
    if (Number.isFinite(page.total)) total = page.total
    const fresh = page.items.filter(({ uid }) => !seen.has(uid))
    // A backend that gives the same page again would do so for ever.
    if (fresh.length === 0) return
    for (const { uid } of fresh) seen.add(uid)
    yield fresh
      .map((take) => mapApiItemToHistory(take, owner))
      .filter((take) => take !== null)
      .filter(({ uid }) => !practice.has(uid))
    skip += page.items.length
    if (page.items.length < PAGE_LIMIT || (total !== undefined && skip >= total)) return
  }
}

async function fetchPage(apiFetch: ApiFetch, skip: number): Promise<z.infer<typeof page>> {
  const response = await apiFetch(backendUrl(`/transcription/history?limit=${PAGE_LIMIT}&skip=${skip}`), {
    headers: buildHeaders(),
  })
  if (!response.ok) {
    const body = await response.text().catch(() => '')
    throw new Error(`http_${response.status}:${body.slice(0, 120)}`)
  }
  const data = await readAnswer(response, page)
  if (!data) throw new Error('invalid_response')
  return data
}
