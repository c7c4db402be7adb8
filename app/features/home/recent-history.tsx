/*
 * Shows the newest few dictations on the home page, or a placeholder when there are none. The list
 * comes from the local history hook, is cut to the wanted length, and each item is drawn as an
 * entry. The shared history actions supply the handlers for the entries, the uids now being
 * reprocessed or deleted, and the offline note. The one piece of state kept here is the uid last
 * entered with the mouse, which decides the entry that is active.
 */
import { useState } from 'react'
import { copyText } from '../../api/clipboard'
import { useRescueInFlightUids } from '../../dictation/rescue-in-flight'
import { type HistorySurface, useHistoryActions } from '../../history/actions'
import { ArrivalNote } from '../../history/arrival-note'
import { RefinementEntry } from '../../history/entry/refinement-entry'
import { useLocalSpeechHistory } from '../../history/list'
import { NoEntries } from '../../history/no-entries'
import { OfflineNote } from '../../history/offline-note'
import { SteadyList } from '../../history/steady-list'

const RECENT_HISTORY_COUNT = 3

/**
 * Kept outside the component so that the hook gets the same object on each render.
 */
const surface: HistorySurface = {
  source: 'dashboard',
  // Whatever item is asked about, the answer is the same type, which matches the RefinementEntry
  // used for each row below.
  typeOf: () => 'refinement',
  writeClipboard: copyText,
}

export function RecentHistory() {
  const history = useLocalSpeechHistory({ limit: RECENT_HISTORY_COUNT })
  const { reprocessingUids, deletingUids, forEntries, offlineNote } = useHistoryActions(surface)
  const inFlightUids = useRescueInFlightUids()
  const [enteredUid, setEnteredUid] = useState<string | null>(null)

  // The page of takes may be longer than was asked for, because recordings that wait to become text are added to it.
  const recent = history.data?.items.slice(0, RECENT_HISTORY_COUNT) ?? []
  // Falls back to the first entry when nothing was entered yet or the entered one has dropped out
  // of the list. With a, b, c shown and c entered, a new d makes the list d, a, b, and d becomes
  // active. An empty list gives undefined.
  const active = recent.find(({ uid }) => uid === enteredUid) ?? recent[0]

  return (
    <section className="mt-11">
      <h2 className="text-lead font-semibold text-ink-strong">Recent History</h2>
      {recent.length > 0 ? (
        <SteadyList items={recent} className="-mx-4 mt-3">
          {recent.map((item) => (
            <RefinementEntry
              key={item.uid}
              item={item}
              active={item === active}
              isReprocessing={reprocessingUids.includes(item.uid)}
              isBeingDeleted={deletingUids.includes(item.uid)}
              rescueInFlight={inFlightUids.includes(item.uid)}
              onMouseEnter={({ uid }) => setEnteredUid(uid)}
              {...forEntries}
            />
          ))}
          <ArrivalNote />
        </SteadyList>
      ) : (
        // In a window of the usual size the words must not end up below its edge.
        <NoEntries history={history} className="py-8 lg:flex-row lg:text-left" />
      )}
      <OfflineNote {...offlineNote} />
    </section>
  )
}
