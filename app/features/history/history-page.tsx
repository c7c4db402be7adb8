import { memo, useCallback, useEffect, useMemo, useRef, useState } from 'react'
import { useAnalytics } from '../../analytics/use-analytics'
import { ConfirmDialog } from '../../components/confirm-dialog'
import { EmptyStateHistoryMonkey } from '../../components/illustrations'
import { FailedNote } from '../../components/loaded'
import { TabPage } from '../../components/tab-page'
import { KeyCap } from '../../components/ui/key-cap'
import { printedKey, useRecordingShortcut } from '../../dictation/recording-shortcut'
import { useRescueInFlightUids } from '../../dictation/rescue-in-flight'
import { useDeleteLocalSpeechHistory } from '../../history/delete'
import { RefinementEntry, type RefinementEntryProps } from '../../history/entry/refinement-entry'
import type { SpeechHistoryItem } from '../../history/item'
import { useLocalSpeechHistory } from '../../history/list'
import { useLoadingAhead } from '../../history/loading-ahead'
import { OFFLINE_REPROCESS_MESSAGE, useHistoryToneReprocessor } from '../../history/reprocess'
import { SteadyList } from '../../history/steady-list'
import { createHistoryActions } from './actions'
import { type DayGroup, groupHistoryByDay } from './days'

const PAGE_SIZE = 20

const nothing: SpeechHistoryItem[] = []

export function HistoryPage() {
  const { data, isLoading, isLoadingMore, hasMore, hasFailed, loadMore, refresh } = useLocalSpeechHistory({
    limit: PAGE_SIZE,
  })
  const items = data?.items ?? nothing
  const days = useMemo(() => groupHistoryByDay(items), [items])
  const area = useRef<HTMLDivElement>(null)
  const end = useLoadingAhead({ area, hasMore, loadMore, count: items.length })

  const [isOffline, setOffline] = useState(false)
  const { reprocessingUid, ...forEntries } = useEntryActions(() => setOffline(true))
  const inFlightUids = useRescueInFlightUids()

  const [enteredUid, setEnteredUid] = useState<string | null>(null)
  const enter = useCallback(({ uid }: SpeechHistoryItem) => setEnteredUid(uid), [])
  const activeUid = items.some(({ uid }) => uid === enteredUid) ? enteredUid : (items[0]?.uid ?? null)

  return (
    <TabPage contentRef={area} contentClassName="flex flex-col">
      <h1 className="sr-only">History</h1>
      {items.length > 0 ? (
        <SteadyList scrollArea={area} items={items} className="mx-auto w-full max-w-[900px] animate-appear">
          {days.map((day) => (
            <Day
              key={day.items[0]!.uid}
              day={day}
              activeUid={uidIn(day, activeUid)}
              reprocessingUid={uidIn(day, reprocessingUid)}
              inFlightUids={inFlightUids}
              onMouseEnter={enter}
              {...forEntries}
            />
          ))}
          {hasMore && (
            <div ref={end} className="h-10 pt-3 text-center text-caption text-ink-soft">
              {isLoadingMore && 'Loading more…'}
            </div>
          )}
        </SteadyList>
      ) : hasFailed ? (
        <FailedNote onRetry={() => void refresh()}>
          Your history couldn't be read. Nothing in it is lost: please try again.
        </FailedNote>
      ) : (
        !isLoading && <EmptyHistory />
      )}
      <ConfirmDialog
        open={isOffline}
        onOpenChange={setOffline}
        title="No Internet"
        description={OFFLINE_REPROCESS_MESSAGE}
        confirmLabel="OK"
        destructive={false}
        showCancel={false}
        onConfirm={() => {}}
      />
    </TabPage>
  )
}

/** The same functions for the life of the page, so that entries are drawn anew only when they change. */
function useEntryActions(onOffline: () => void) {
  const { capture } = useAnalytics()
  const { mutateAsync: deleteTakes } = useDeleteLocalSpeechHistory()
  const { reprocessHistoryItem, retryRescueHistoryItem, reprocessingUid, toneOptions } =
    useHistoryToneReprocessor()
  const latest = useRef({ reprocess: reprocessHistoryItem, retry: retryRescueHistoryItem, onOffline })
  useEffect(() => {
    latest.current = { reprocess: reprocessHistoryItem, retry: retryRescueHistoryItem, onOffline }
  })
  const [actions] = useState(() =>
    createHistoryActions({
      capture,
      deleteTakes,
      reprocess: (...args) => latest.current.reprocess(...args),
      retry: (item) => latest.current.retry(item),
      onOffline: () => latest.current.onOffline(),
    }),
  )
  return { ...actions, toneOptions, reprocessingUid }
}

type ForEntries = Pick<
  RefinementEntryProps,
  'onCopy' | 'onDelete' | 'onReprocess' | 'onRetry' | 'toneOptions' | 'onMouseEnter'
>

interface DayProps extends ForEntries {
  day: DayGroup
  activeUid: string | null
  reprocessingUid: string | null
  inFlightUids: readonly string[]
}

/** So that a day is drawn anew only when it has to do with the entry. */
const uidIn = ({ items }: DayGroup, wanted: string | null): string | null =>
  items.some(({ uid }) => uid === wanted) ? wanted : null

const isSameDay = (a: DayGroup, b: DayGroup): boolean =>
  a.label === b.label && a.items.length === b.items.length && a.items.every((item, i) => item === b.items[i])

const isSame = (before: DayProps, after: DayProps): boolean =>
  Object.entries(after).every(([name, value]) =>
    name === 'day' ? isSameDay(before.day, value) : before[name as keyof DayProps] === value,
  )

const Day = memo(function Day({ day, activeUid, reprocessingUid, inFlightUids, ...forEntries }: DayProps) {
  return (
    <section className="mb-5 [contain-intrinsic-size:auto_600px] [content-visibility:auto]">
      <h2 className="sticky -top-8 z-10 bg-card px-4 py-2 text-caption font-semibold tracking-wide text-ink-soft uppercase">
        {day.label}
      </h2>
      {day.items.map((item) => (
        <RefinementEntry
          key={item.uid}
          item={item}
          active={item.uid === activeUid}
          isReprocessing={item.uid === reprocessingUid}
          rescueInFlight={inFlightUids.includes(item.uid)}
          {...forEntries}
        />
      ))}
    </section>
  )
}, isSame)

function EmptyHistory() {
  const key = printedKey(useRecordingShortcut().label)
  return (
    <div className="m-auto flex animate-appear flex-col items-center text-center">
      <EmptyStateHistoryMonkey className="w-44" />
      <p className="mt-6 text-title font-semibold tracking-[-0.01em] text-ink-strong">
        Your outputs will appear here
      </p>
      <p className="mt-2 flex items-center gap-2 text-ink-soft">
        Hold or double-tap <KeyCap>{key}</KeyCap>
      </p>
    </div>
  )
}
