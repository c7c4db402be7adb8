// The takes that this device keeps, as the window reads and changes them. Every change is told to all windows.

import type { HistoryRecord, HistoryUidRemap, MonthPace } from '../../../main/ipc/schemas'
import {
  buildNewTranscriptionHistoryEntry,
  type HistoryEntryMeta,
  type NewHistoryEntry,
  normalizeHistoryText,
} from '../../../shared/history/entry'
import { notifyHistoryChanged } from './changes'

export { normalizeHistoryText }

const db = () => window.conveyor.db

async function change<Result>(write: Promise<Result>): Promise<Result> {
  const result = await write
  notifyHistoryChanged()
  return result
}

/** Whether there is any take, also one that can't be read. */
export const hasAnyTake = async (): Promise<boolean> =>
  (await db().listHistoryUidsCreatedBefore('9999-12-31T00:00:00.000Z')).length > 0

export const getHistory = (uid: string): Promise<HistoryRecord | null> => db().getHistory(uid)
export const saveHistoryEntry = (record: HistoryRecord): Promise<void> => change(db().saveHistory(record))
export const deleteHistory = (uid: string): Promise<void> => change(db().deleteHistory(uid))
export const clearAllHistory = (): Promise<void> => change(db().clearHistory())

/** Stores a take that had no text until now, at the time at which it was spoken. */
export async function saveNewTranscription(
  response: NewHistoryEntry,
  meta: HistoryEntryMeta,
  createdAt: string,
): Promise<string> {
  await saveHistoryEntry({ ...buildNewTranscriptionHistoryEntry(response, meta), createdAt })
  return response.uid
}

export async function appendToneVariant(
  uid: string,
  toneName: string,
  processedText: string,
  appLabel: string,
): Promise<void> {
  const record = await getHistory(uid)
  const text = record && normalizeHistoryText(processedText, record.sourceType)
  if (text) await change(db().appendHistoryToneVariant({ uid, toneName, processedText: text, appLabel }))
}

/** Counts the takes of the user together with those that were made while nobody was signed in. */
export const getHistoryCountsForUser = (userUid: string): Promise<{ total: number; unsynced: number }> =>
  db().countHistory(userUid)
export const getUnsyncedHistoryForUser = (userUid: string): Promise<HistoryRecord[]> =>
  db().listUnsyncedHistory(userUid)
export const getHistoryPaceByMonth = (): Promise<MonthPace[]> => db().getHistoryPaceByMonth()

/** Gives uploaded takes the ids under which the backend holds them. */
export async function applyTranscriptionBulkSyncRemap(
  pairs: HistoryUidRemap[],
  owner: { canonicalUserId?: string },
): Promise<void> {
  if (pairs.length > 0) await change(db().applyHistoryBulkSyncRemap(pairs, owner))
}

/** Notes takes that are about to be uploaded: the answer may get lost. */
export const noteHistorySent = (uids: string[]): Promise<void> => db().noteHistorySent(uids)

/** Stores takes of the account. Gives those of this device that turn out to be among them, with their ids there. */
export async function upsertHistoryRecordsFromServer(records: HistoryRecord[]): Promise<HistoryUidRemap[]> {
  return records.length > 0 ? change(db().upsertHistoryServerRecords(records)) : []
}
