/*
 * Shows either that a take is being transcribed or a button to retry it. Work in flight wins over
 * the other states, so no second attempt can be started from here meanwhile. Otherwise the button
 * is enabled only while online and not already retrying.
 */
import { RotateCw } from 'lucide-react'
import { useIsOnline } from '../../api/connectivity'
import { Button } from '../../components/ui/button'
import { Spinner } from '../../components/ui/spinner'
import { Tooltip } from '../../components/ui/tooltip'

interface RecoveryControlProps {
  isInFlight: boolean
  isRetrying: boolean
  onRetry(): void
}

/** Offers to recover the text of a take that never got one. */
export function RecoveryControl({ isInFlight, isRetrying, onRetry }: RecoveryControlProps) {
  const isOnline = useIsOnline()
  if (isInFlight) {
    return (
      <output
        aria-live="polite"
        className="flex h-6 items-center gap-1.5 rounded-pill bg-ink/5 px-2.5 text-caption font-medium text-ink-soft"
      >
        <Spinner className="size-3" />
        Transcribing…
      </output>
    )
  }
  const offline = 'No internet connection. Your audio is saved: retry once you reconnect.'
  // The tooltip has a text only when offline, which is when the button is disabled. The span gives
  // it a child that is never disabled itself.
  return (
    <Tooltip text={isOnline ? null : offline}>
      <span>
        <Button
          look="secondary"
          size="small"
          className="h-7 rounded-pill"
          disabled={isRetrying || !isOnline}
          onClick={onRetry}
        >
          {isRetrying ? <Spinner className="size-3.5" /> : <RotateCw className="size-3.5" aria-hidden />}
          {isRetrying ? 'Retrying…' : isOnline ? 'Retry' : 'Offline - connect to retry'}
        </Button>
      </span>
    </Tooltip>
  )
}
