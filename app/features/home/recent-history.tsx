import { useState } from 'react'
import { ConfirmDialog } from '../../components/confirm-dialog'
import { EmptyStateHistoryMonkey } from '../../components/illustrations'
import { KeyCap } from '../../components/ui/key-cap'
import { useRescueInFlightUids } from '../../dictation/rescue-in-flight'
import { type HistorySurface, useHistoryActions } from '../../history/actions'
import { RefinementEntry } from '../../history/entry/refinement-entry'
import { useLocalSpeechHistory } from '../../history/list'
import { OFFLINE_REPROCESS_MESSAGE } from '../../history/reprocess'

const RECENT_HISTORY_COUNT = 3

const surface: HistorySurface = {
  source: 'dashboard',
  typeOf: () => 'refinement',
  writeClipboard: (text) => navigator.clipboard.writeText(text),
}

export function RecentHistory({ shortcut }: { shortcut: string }) {
  const { data, isLoading } = useLocalSpeechHistory({ limit: RECENT_HISTORY_COUNT })
  const [isOffline, setOffline] = useState(false)
  const { reprocessingUid, ...forEntries } = useHistoryActions({
    ...surface,
    onOffline: () => setOffline(true),
  })
  const inFlightUids = useRescueInFlightUids()
  const [enteredUid, setEnteredUid] = useState<string | null>(null)

  // Recordings that wait to become text are added to the page that was asked for.
  const recent = data?.items.slice(0, RECENT_HISTORY_COUNT) ?? []
  const active = recent.find(({ uid }) => uid === enteredUid) ?? recent[0]

  return (
    <section className="mt-11">
      <h2 className="text-lead font-semibold text-ink-strong">Recent History</h2>
      <div className="-mx-4 mt-3">
        {recent.map((item) => (
          <RefinementEntry
            key={item.uid}
            item={item}
            active={item === active}
            isReprocessing={item.uid === reprocessingUid}
            rescueInFlight={inFlightUids.includes(item.uid)}
            onMouseEnter={({ uid }) => setEnteredUid(uid)}
            {...forEntries}
          />
        ))}
      </div>
      {recent.length === 0 && !isLoading && (
        <div className="flex animate-appear flex-col items-center py-8 text-center">
          <EmptyStateHistoryMonkey className="w-36" />
          <p className="mt-5 text-lead font-semibold text-ink-strong">Your outputs will appear here</p>
          <p className="mt-2 flex items-center gap-2 text-ink-soft">
            Hold or double-tap <KeyCap>{shortcut}</KeyCap>
          </p>
        </div>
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
    </section>
  )
}
