// The takes of this device page by page, newest first, with the recordings that wait to become text among them.
// A list never edits what it shows: whatever changes the history says so, and the list reads it again.

import { replaceEqualDeep } from '@tanstack/react-query'
import { useEffect, useState } from 'react'
import type { RescueRecordSummary } from '../../main/ipc/schemas'
import {
  deleteSonioxRescueRecordingByTranscriptionUid,
  listSonioxRescueRecordingSummaries,
  purgeSilentSonioxRescueRecordings,
} from '../api/rescue/client'
import { createStore } from '../api/store'
import { subscribeHistoryChanged } from '../api/takes/changes'
import { getHistory, hasAnyTake } from '../api/takes/client'
import {
  dedupeByUid,
  hasMeaningfulProcessedVariant,
  mayHoldMore,
  rescueRecordToItem,
  type SpeechHistoryItem,
  sortByCreatedDesc,
  takeUidOf,
  toSpeechHistoryItem,
} from './item'

const DEFAULT_PAGE_SIZE = 20

const forgetRecording = (uid: string): void =>
  void deleteSonioxRescueRecordingByTranscriptionUid(uid).catch(() => {})

const asPending = (item: SpeechHistoryItem, recording: RescueRecordSummary): SpeechHistoryItem => ({
  ...item,
  rescuePending: true,
  rescueReason: recording.reason,
  rescueDurationSeconds: recording.durationSeconds,
  updatedAt: recording.updatedAt,
})

/** What the account has is complete, also where its text reads like the words as they were said. */
const hasItsText = (item: SpeechHistoryItem): boolean => item.synced || hasMeaningfulProcessedVariant(item)

/** Marks the takes that can still be recovered, and forgets the recordings of those that have their text. */
async function mergeRescueIntoBatch(
  items: SpeechHistoryItem[],
  recordings: RescueRecordSummary[],
  includeStandalone: boolean,
): Promise<SpeechHistoryItem[]> {
  const merged = new Map(items.map((item) => [item.uid, item]))
  for (const recording of recordings) {
    const uid = takeUidOf(recording)
    const isListed = merged.has(uid)
    if (!isListed && !includeStandalone) continue
    // The take of this recording may stand on a page that is not loaded yet.
    const record = isListed ? null : await getHistory(uid)
    const item = merged.get(uid) ?? (record && toSpeechHistoryItem(record))
    if (!item) merged.set(uid, rescueRecordToItem(recording, uid))
    else if (hasItsText(item) && !mayHoldMore(recording)) forgetRecording(uid)
    else merged.set(uid, asPending(item, recording))
  }
  return [...merged.values()]
}

interface Batch {
  items: SpeechHistoryItem[]
  hasMore: boolean
}

async function loadHistoryBatch(
  skip: number,
  limit: number,
  recordings: RescueRecordSummary[],
): Promise<Batch> {
  const { listHistory } = window.conveyor.db
  const records = await listHistory({ limit, skip })
  // Rows that can't be read are left out of their page, which then says nothing about those behind it.
  const isFull = records.length >= limit
  const hasMore = isFull || (await listHistory({ limit: DEFAULT_PAGE_SIZE, skip: skip + limit })).length > 0
  const items = await mergeRescueIntoBatch(records.map(toSpeechHistoryItem), recordings, skip === 0)
  return { items, hasMore }
}

interface HistoryListState {
  items: SpeechHistoryItem[]
  isLoading: boolean
  isLoadingMore: boolean
  hasMore: boolean
  /** Whether the last reading of the list failed. What was there before is still shown. */
  hasFailed: boolean
  /** Whether there are takes that can't be read, because the keychain that protects them is closed. */
  isLocked: boolean
}

export function createHistoryList(pageSize: number) {
  const { get: getState, ...store } = createStore<HistoryListState>({
    items: [],
    isLoading: true,
    isLoadingMore: false,
    hasMore: true,
    hasFailed: false,
    isLocked: false,
  })
  /** How far the list reaches into the history, unreadable rows included. */
  let reach = 0
  let isBusy = false
  /** Whether the history has changed while it was being read. */
  let isOutdated = false

  /** The takes that were listed for their recording. */
  const recorded = new Set<string>()

  const set = (change: Partial<HistoryListState>): void => store.set({ ...getState(), ...change })

  /** Once such a take has its text, its place may be on a page that isn't loaded yet. Whoever recovered it looks for it. */
  async function findRecovered(listed: SpeechHistoryItem[]): Promise<SpeechHistoryItem[]> {
    for (const { uid, rescuePending } of listed) if (rescuePending) recorded.add(uid)
    const missing = [...recorded].filter((uid) => !listed.some((item) => item.uid === uid))
    const records = await Promise.all(missing.map(getHistory))
    return records.filter((record) => record !== null).map(toSpeechHistoryItem)
  }

  /** Shows these takes. One that has not changed stays the same object, so that its entry need not be drawn again. */
  function show(items: SpeechHistoryItem[], hasMore: boolean): void {
    const shown = new Map(getState().items.map((item) => [item.uid, item]))
    const next = sortByCreatedDesc(dedupeByUid(items)).map((item) =>
      replaceEqualDeep(shown.get(item.uid), item),
    )
    set({ items: next, hasMore, hasFailed: false })
  }

  async function load(skip: number, limit: number, before: SpeechHistoryItem[]): Promise<void> {
    isBusy = true
    try {
      const recordings = await listSonioxRescueRecordingSummaries().catch(() => [])
      let batch = await loadHistoryBatch(skip, limit, recordings)
      reach = skip + limit
      // If nothing of a page can be read, the next one follows at once: otherwise nobody could scroll on.
      while (batch.items.length === 0 && batch.hasMore) {
        batch = await loadHistoryBatch(reach, pageSize, recordings)
        reach += pageSize
      }
      const items = [...before, ...batch.items]
      items.push(...(await findRecovered(items)))
      const isLocked = items.length === 0 && (await hasAnyTake())
      show(items, batch.hasMore)
      set({ isLocked })
    } catch {
      set({ hasFailed: true })
    }
    isBusy = false
    set({ isLoading: false, isLoadingMore: false })
    if (isOutdated) await refresh()
  }

  /** Reads as much as was loaded, so that entries keep their places. */
  async function refresh(): Promise<void> {
    isOutdated = isBusy
    if (!isBusy) await load(0, Math.max(pageSize, reach), [])
  }

  return {
    getState,
    use: store.use,
    refresh,
    async loadMore(): Promise<void> {
      if (isBusy || !getState().hasMore) return
      set({ isLoadingMore: true })
      await load(reach, pageSize, getState().items)
    },
  }
}

export function useLocalSpeechHistory({ limit = DEFAULT_PAGE_SIZE }: { limit?: number } = {}) {
  const [list, setList] = useState(() => ({ limit, ...createHistoryList(limit) }))
  if (list.limit !== limit) setList({ limit, ...createHistoryList(limit) })

  useEffect(() => {
    void list.refresh()
    void purgeSilentSonioxRescueRecordings().catch(() => {})
    return subscribeHistoryChanged(() => void list.refresh())
  }, [list])

  const { items, ...flags } = list.use()
  const data = items.length > 0 ? { items, total: items.length, limit, skip: 0 } : null
  return { data, ...flags, loadMore: list.loadMore, refresh: list.refresh }
}
