/*
 * Shows a picture, a line of text and the recording hint where there are no outputs yet. The given
 * className is appended, so it adds to the centred layout.
 */
import { EmptyStateHistoryMonkey } from '../components/illustrations'
import { RecordingHint } from '../dictation/shortcuts/recording-hint'

export function EmptyHistory({ className }: { className: string }) {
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
