import { EmptyStateHistoryMonkey } from '../components/illustrations'
import { FailedNote } from '../components/loaded'
import { RecordingHint } from '../dictation/shortcuts/recording-hint'
import type { useLocalSpeechHistory } from './list'

interface NoEntriesProps
  extends Pick<ReturnType<typeof useLocalSpeechHistory>, 'isLoading' | 'hasFailed' | 'refresh'> {
  className: string
}

/** Says why there is nothing to be seen: no take yet, or a history that can't be read. */
export function NoEntries({ isLoading, hasFailed, refresh, className }: NoEntriesProps) {
  if (hasFailed) {
    return (
      <FailedNote onRetry={() => void refresh()}>
        Your history couldn't be read. Nothing in it is lost: please try again.
      </FailedNote>
    )
  }
  if (isLoading) return null
  return (
    <div className={`flex animate-appear flex-col items-center text-center ${className}`}>
      <EmptyStateHistoryMonkey className="w-44" />
      <p className="mt-6 text-title font-semibold tracking-[-0.01em] text-ink-strong">
        Your outputs will appear here
      </p>
      <p className="mt-2 flex items-center gap-2 text-ink-soft">
        <RecordingHint />
      </p>
    </div>
  )
}
