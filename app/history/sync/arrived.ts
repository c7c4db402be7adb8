// Which takes the account has already. An upload names them by nothing but their texts: when its answer is lost, only
// the account's own list tells what became of it.

import type { HistoryRecord, HistoryUidRemap } from '../../../main/ipc/schemas'
import { texts } from '../../../shared/backend/read'
import type { ApiFetch } from '../../../shared/backend/request'
import { lacksWords } from '../../../shared/history/same-take'
import {
  applyTranscriptionBulkSyncRemap,
  getHistory,
  getUnsyncedHistoryForUser,
} from '../../api/takes/client'
import { recallJson, remember } from '../../storage'
import { readAccountTakes } from './account-takes'
import { bringTexts, listInterruptedTakes } from './interrupted'

const UNANSWERED_KEY = 'wembrix.unansweredUploads'

/** The uids of takes that were sent, but for which no answer came. */
const readUnanswered = (): string[] => texts(recallJson(UNANSWERED_KEY))

/** Notes takes that are about to be sent. This comes first, because the application may end in between. */
export function noteUnanswered(uids: string[]): void {
  remember(UNANSWERED_KEY, JSON.stringify([...new Set([...readUnanswered(), ...uids])]))
}

export function noteAnswered(uids: string[]): void {
  remember(UNANSWERED_KEY, JSON.stringify(readUnanswered().filter((uid) => !uids.includes(uid))))
}

const versionsOf = ({ appName, processedTexts }: HistoryRecord): string[] =>
  processedTexts.map(({ toneName, processedText }) =>
    JSON.stringify([appName, toneName, processedText].map((text) => text.trim() || 'Unknown')),
  )

/** Whether the account's take is a copy of this one, which may have gained another style since it was sent. */
function isCopyOf(record: HistoryRecord, copy: HistoryRecord): boolean {
  const versions = versionsOf(record)
  return versionsOf(copy).every((version) => versions.includes(version))
}

/**
 * Finds out which takes the account has, and gives them the ids under which it keeps them. Answers with the others.
 * Those of which it has only a part are among them, and are noted in `partial`.
 */
async function recognise(
  records: HistoryRecord[],
  copies: HistoryRecord[],
  userUid: string,
  partial = new Set<string>(),
): Promise<HistoryRecord[]> {
  const missing = new Map(records.map((record) => [record.uid, record]))
  const unanswered = readUnanswered()
  const pairs: HistoryUidRemap[] = []
  for (const copy of copies) {
    const known = missing.get(copy.uid)
    if (known && lacksWords(copy, known)) {
      partial.add(copy.uid)
      continue
    }
    const sent = unanswered.map((uid) => missing.get(uid)).find((record) => record && isCopyOf(record, copy))
    // A take with the same words may be another one that is here already.
    const uid = known ? copy.uid : sent && !(await getHistory(copy.uid)) && sent.uid
    if (!uid) continue
    missing.delete(uid)
    pairs.push({ oldUid: uid, newUid: copy.uid })
  }
  await applyTranscriptionBulkSyncRemap(pairs, { canonicalUserId: userUid })
  noteAnswered(pairs.map(({ oldUid }) => oldUid))
  return [...missing.values()]
}

/**
 * Recognises the takes whose upload got no answer. This must come before the account's takes are stored, or both would
 * stand side by side.
 */
export async function recogniseUnanswered(copies: HistoryRecord[], userUid: string): Promise<void> {
  const unanswered = readUnanswered()
  if (unanswered.length === 0) return
  const records = await getUnsyncedHistoryForUser(userUid)
  await recognise(
    records.filter(({ uid }) => unanswered.includes(uid)),
    copies,
    userUid,
  )
}

/**
 * Gives those of the takes that the account does not have, and the ids of those of which it has a part. Rejects when it
 * can't be asked.
 */
export async function findMissing(
  records: HistoryRecord[],
  { apiFetch, userUid }: { apiFetch: ApiFetch; userUid: string },
): Promise<{ missing: HistoryRecord[]; partial: Set<string> }> {
  let missing = records
  const partial = new Set<string>()
  if (missing.length === 0) return { missing, partial }
  const interrupted = await listInterruptedTakes().catch(() => [])
  for await (const copies of readAccountTakes(apiFetch, userUid)) {
    missing = await recognise(missing, copies, userUid, partial)
    // Those whose own answer was lost get their texts, which the account has under ids that this device never heard.
    await bringTexts(interrupted, copies, userUid)
    if (missing.length === 0) return { missing, partial }
  }
  const unsynced = new Set((await getUnsyncedHistoryForUser(userUid)).map(({ uid }) => uid))
  return { missing: missing.filter(({ uid }) => unsynced.has(uid)), partial }
}
