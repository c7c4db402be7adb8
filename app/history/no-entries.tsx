/*
 * Picks what stands in the place of an empty history list. The state of the local read is looked
 * at first, then the stage of the arrival from the account, and the first match wins, so the order
 * of the checks decides which message is seen. The invitation to record is left for the case where
 * the read has succeeded and the arrival is complete. Each failure carries the retry that fits it:
 * `refresh` for the local read, `retryArrival` for the account.
 */
import { EmptyStateHistoryMonkey } from '../components/illustrations'
import { FailedNote } from '../components/loaded'
import { Spinner } from '../components/ui/spinner'
import { RecordingHint } from '../dictation/shortcuts/recording-hint'
import type { useLocalSpeechHistory } from './list'
import { retryArrival, useHistoryArrival } from './sync/arrival'

interface NoEntriesProps {
  history: Pick<ReturnType<typeof useLocalSpeechHistory>, 'isLoading' | 'hasFailed' | 'isLocked' | 'refresh'>
  className: string
}

/** Says why there is nothing to be seen: no take yet, none that has arrived, or a history that can't be read. */
export function NoEntries({ history, className }: NoEntriesProps) {
  const { isLoading, hasFailed, isLocked, refresh } = history
  const { stage } = useHistoryArrival()
  if (hasFailed) {
    return (
      <FailedNote onRetry={() => void refresh()}>
        Your history couldn't be read. Nothing in it is lost: please try again.
      </FailedNote>
    )
  }
  // Stays blank while the local read runs, so that neither a message about the account nor the
  // invitation flashes up before the read has ended.
  if (isLoading) return null
  if (isLocked) {
    return (
      <FailedNote onRetry={() => void refresh()}>
        Your history can't be read while your computer's keychain is locked. Unlock it and try again.
      </FailedNote>
    )
  }
  if (stage === 'failed') {
    return (
      <FailedNote onRetry={retryArrival}>
        Your history couldn't be loaded from your account. Nothing in it is lost: please try again.
      </FailedNote>
    )
  }
  // Any stage other than 'failed' and 'complete' counts as under way, so the history is not called
  // empty too early.
  if (stage !== 'complete') {
    return (
      <output className={`flex animate-appear items-center justify-center gap-2 text-ink-soft ${className}`}>
        <Spinner />
        Your history is on its way…
      </output>
    )
  }
  return (
    <div
      className={`flex animate-appear flex-col items-center justify-center gap-6 text-center ${className}`}
    >
      <EmptyStateHistoryMonkey className="w-44" />
      <div>
        <p className="text-title font-semibold tracking-[-0.01em] text-ink-strong">
          Your outputs will appear here
        </p>
        <p className="mt-2 inline-flex items-center gap-2 text-ink-soft">
          <RecordingHint />
        </p>
      </div>
    </div>
  )
}
