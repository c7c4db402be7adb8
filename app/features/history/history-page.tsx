import { memo, useCallback, useMemo, useRef, useState } from 'react'
import { copyText } from '../../api/clipboard'
import { TabPage } from '../../components/tab-page'
import { useRescueInFlightUids } from '../../dictation/rescue-in-flight'
import { type HistorySurface, useHistoryActions } from '../../history/actions'
import { ArrivalNote } from '../../history/arrival-note'
import type { RefinementEntryProps } from '../../history/entry/refinement-entry'
import type { SpeechHistoryItem } from '../../history/item'
import { useLocalSpeechHistory } from '../../history/list'
import { useLoadingAhead } from '../../history/loading-ahead'
import { NoEntries } from '../../history/no-entries'
import { OfflineNote } from '../../history/offline-note'
import { SteadyList } from '../../history/steady-list'
import { type DayGroup, groupHistoryByDay, useNewDay } from './days'
import { ListedEntry } from './listed-entry'
import { createNearness, type Nearness } from './nearness'

const PAGE_SIZE = 20

const nothing: SpeechHistoryItem[] = []

const surface: HistorySurface = {
  source: 'history',
  typeOf: ({ type }) => type ?? 'refinement',
  /** If the formatted text can't be put on the clipboard, the plain text is. */
  async writeClipboard(text) {
    try {
      const { markdownToRichClipboard } = await import('./rich-clipboard')
      await window.conveyor.app.writeRichClipboard(markdownToRichClipboard(text))
    } catch {
      await copyText(text)
    }
  },
}

export function HistoryPage() {
  const history = useLocalSpeechHistory({ limit: PAGE_SIZE })
  const { data, isLoadingMore, hasMore, loadMore, refresh } = history
  useNewDay(refresh)
  const items = data?.items ?? nothing
  const days = useMemo(() => groupHistoryByDay(items), [items])
  const area = useRef<HTMLDivElement>(null)
  const [nearness] = useState(() => createNearness(area))
  const end = useLoadingAhead({ area, hasMore, loadMore, count: items.length })

  const { reprocessingUids, deletingUids, forEntries, offlineNote } = useHistoryActions(surface)
  const inFlightUids = useRescueInFlightUids()

  const [enteredUid, setEnteredUid] = useState<string | null>(null)
  const enter = useCallback(({ uid }: SpeechHistoryItem) => setEnteredUid(uid), [])
  const activeUid = items.some(({ uid }) => uid === enteredUid) ? enteredUid : (items[0]?.uid ?? null)

  return (
    // An entry that gets the keyboard is scrolled to below the name of its day, which stays in sight.
    <TabPage contentRef={area} contentClassName="flex flex-col scroll-pt-10">
      <h1 className="sr-only">History</h1>
      {items.length > 0 ? (
        <SteadyList scrollArea={area} items={items} className="mx-auto w-full max-w-[900px] animate-appear">
          {days.map((day) => (
            <Day
              key={day.key}
              day={day}
              activeUid={uidIn(day, activeUid)}
              reprocessingUids={reprocessingUids}
              deletingUids={deletingUids}
              inFlightUids={inFlightUids}
              onMouseEnter={enter}
              nearness={nearness}
              {...forEntries}
            />
          ))}
          {hasMore ? (
            <div ref={end} className="h-10 pt-3 text-center text-caption text-ink-soft">
              {isLoadingMore && 'Loading more…'}
            </div>
          ) : (
            <ArrivalNote />
          )}
        </SteadyList>
      ) : (
        <NoEntries history={history} className="m-auto" />
      )}
      <OfflineNote {...offlineNote} />
    </TabPage>
  )
}

type ForEntries = Pick<
  RefinementEntryProps,
  'onCopy' | 'onDelete' | 'onReprocess' | 'onRetry' | 'toneOptions' | 'onMouseEnter'
>

interface DayProps extends ForEntries {
  nearness: Nearness
  day: DayGroup
  activeUid: string | null
  reprocessingUids: readonly string[]
  deletingUids: readonly string[]
  inFlightUids: readonly string[]
}

/** Gives the uid only to the day that has its entry, so that no other day is drawn anew. */
const uidIn = ({ items }: DayGroup, wanted: string | null): string | null =>
  items.some(({ uid }) => uid === wanted) ? wanted : null

const isSameDay = (a: DayGroup, b: DayGroup): boolean =>
  a.label === b.label && a.items.length === b.items.length && a.items.every((item, i) => item === b.items[i])

const isSame = (before: DayProps, after: DayProps): boolean =>
  Object.entries(after).every(([name, value]) =>
    name === 'day' ? isSameDay(before.day, value) : before[name as keyof DayProps] === value,
  )

const Day = memo(function Day(props: DayProps) {
  const { day, activeUid, reprocessingUids, deletingUids, inFlightUids, ...forEntries } = props
  return (
    <section className="mb-5">
      <h2 className="sticky -top-8 z-10 bg-card px-4 py-2 text-caption font-semibold tracking-wide text-ink-soft uppercase">
        {day.label}
      </h2>
      {day.items.map((item) => (
        <ListedEntry
          key={item.uid}
          item={item}
          active={item.uid === activeUid}
          isReprocessing={reprocessingUids.includes(item.uid)}
          isBeingDeleted={deletingUids.includes(item.uid)}
          rescueInFlight={inFlightUids.includes(item.uid)}
          {...forEntries}
        />
      ))}
    </section>
  )
}, isSame)
