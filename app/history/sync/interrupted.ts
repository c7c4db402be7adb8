// Takes that were cut off after their words had been sent: the account may keep a text of which this device never heard.
// It knows the take by another id, so that only what both certainly share can tell: the moment and the words.

import type { HistoryRecord } from '../../../main/ipc/schemas'
import type { ApiFetch } from '../../../shared/backend/request'
import { countWords } from '../../../shared/credits/balance'
import { isTextOf, SAME_MOMENT_MS } from '../../../shared/history/same-take'
import {
  deleteSonioxRescueRecordingByTranscriptionUid,
  listSonioxRescueRecordingSummaries,
} from '../../api/rescue/client'
import {
  applyTranscriptionBulkSyncRemap,
  getHistory,
  upsertHistoryRecordsFromServer,
} from '../../api/takes/client'
import { getOnboardingTranscriptionUids } from '../../api/takes/demo-takes'
import { isRescueInFlight } from '../../dictation/rescue-in-flight'
import { linkedUidOf, mayHoldMore } from '../item'
import { readAccountTakes } from './account-takes'

export interface InterruptedTake {
  uid: string
  /** When the take's words were complete. */
  at: number
  words: string
  /** Its recording may hold more words, which no text in the account has. */
  isCut: boolean
}

async function listRecordedTakes(): Promise<InterruptedTake[]> {
  const recordings = await listSonioxRescueRecordingSummaries()
  return recordings
    .map((recording) => ({
      uid: linkedUidOf(recording),
      at: Date.parse(recording.updatedAt),
      words: recording.transcriptSnapshot,
      isCut: mayHoldMore(recording),
    }))
    .filter(({ words }) => words.trim())
}

/** Leaves out what the core still works on: it would take the missing recording of such a take for a deleted take. */
export const listInterruptedTakes = async (): Promise<InterruptedTake[]> =>
  (await listRecordedTakes()).filter(({ uid }) => !isRescueInFlight(uid))

/**
 * Whether the account may still name the take. It lists its takes newest first, and has come to the moment `reached`.
 */
export const isTextStillToCome = ({ at }: InterruptedTake, reached: number): boolean =>
  at - SAME_MOMENT_MS < reached

/**
 * Pairs each take with its text. Where the same was said several times there must be as many texts, which came in the
 * same order; otherwise none is taken.
 */
export function pairWithTexts(
  takes: InterruptedTake[],
  copies: HistoryRecord[],
): [InterruptedTake, HistoryRecord][] {
  const textsInOrder = copies.toSorted((a, b) => Date.parse(a.createdAt) - Date.parse(b.createdAt))
  const candidates = takes
    .toSorted((a, b) => a.at - b.at)
    .map((take) => ({ take, texts: textsInOrder.filter((copy) => isTextOf(take, copy)) }))
  return candidates.flatMap(({ take, texts }) => {
    const rivals = candidates.filter((other) => other.texts.some((text) => texts.includes(text)))
    const isClear = rivals.every(
      (other) => other.texts.length === rivals.length && other.texts.every((text) => texts.includes(text)),
    )
    const text = texts[rivals.findIndex((other) => other.take === take)]
    return isClear && text ? [[take, text]] : []
  })
}

/** Whether nothing of this device has the text yet: it has come from the account alone, or has still to come. */
async function isUnclaimed({ uid }: HistoryRecord): Promise<boolean> {
  const record = await getHistory(uid)
  if (!record) return true
  // A selected text that was polished here has no duration either, but is known as it was before.
  const { durationSeconds, rawTranscript, processedTexts } = record
  return durationSeconds === 0 && rawTranscript === processedTexts[0]?.processedText.trim()
}

/** The account does not keep the words as they were spoken, and this device has them. */
const withWords = (copy: HistoryRecord, words: string): HistoryRecord => ({
  ...copy,
  rawTranscript: words,
  rawWordCount: countWords(words),
})

/**
 * Stores these takes of the account, and gives interrupted takes the texts that are among them. Their recordings are
 * deleted when the texts are there, unless they may hold more.
 */
export async function storeWithInterrupted(
  takes: InterruptedTake[],
  copies: HistoryRecord[],
  owner: string,
): Promise<[InterruptedTake, HistoryRecord][]> {
  const unclaimed: HistoryRecord[] = []
  for (const copy of copies) {
    if (takes.some((take) => isTextOf(take, copy)) && (await isUnclaimed(copy))) unclaimed.push(copy)
  }
  // Whoever repeats what has just failed says the same again: the text may be that of a take which is on its way here.
  const recorded = unclaimed.length > 0 ? await listRecordedTakes() : []
  const others = recorded.filter(({ uid }) => takes.every((take) => take.uid !== uid))
  const pairs = pairWithTexts([...takes, ...others], unclaimed).filter(([take]) => takes.includes(take))
  const uids = pairs.map(([{ uid }, copy]) => ({ oldUid: uid, newUid: copy.uid }))
  await applyTranscriptionBulkSyncRemap(uids, { canonicalUserId: owner })
  const said = new Map(pairs.map(([{ words }, { uid }]) => [uid, words]))
  const records = copies.map((copy) => withWords(copy, said.get(copy.uid) ?? copy.rawTranscript))
  await upsertHistoryRecordsFromServer(records)
  // Where a take had nothing but its recording here, that belongs to the text which has just come.
  await applyTranscriptionBulkSyncRemap(uids, { canonicalUserId: owner })
  for (const [{ uid, isCut }, copy] of pairs) {
    // The core leaves out what was deleted here since the account was asked.
    const isThere = !isCut && (await getHistory(copy.uid)) !== null
    if (isThere) await deleteSonioxRescueRecordingByTranscriptionUid(uid)
  }
  return pairs
}

/** Gives them those of their texts that are among these takes of the account. */
export function bringTexts(
  interrupted: InterruptedTake[],
  takes: HistoryRecord[],
  owner: string,
): Promise<[InterruptedTake, HistoryRecord][]> {
  const onboarding = getOnboardingTranscriptionUids()
  const copies = takes.filter(({ uid }) => !onboarding.has(uid))
  return storeWithInterrupted(interrupted, copies, owner)
}

/**
 * Brings the text that the account has for an interrupted take; null when it has none. Whoever has the recording
 * understood without asking for it leaves the account with both texts.
 */
export async function fetchTextOf(
  uid: string,
  apiFetch: ApiFetch,
  owner: string,
): Promise<HistoryRecord | null> {
  const interrupted = await listInterruptedTakes()
  const wanted = interrupted.find((take) => take.uid === uid)
  if (!wanted) return null
  for await (const takes of readAccountTakes(apiFetch, owner)) {
    const pairs = await bringTexts(interrupted, takes, owner)
    const found = pairs.find(([take]) => take === wanted)
    if (found) return found[1]
    if (!isTextStillToCome(wanted, Date.parse(takes.at(-1)?.createdAt ?? ''))) break
  }
  return null
}
