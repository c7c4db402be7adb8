import { Button } from '../components/ui/button'
import { Spinner } from '../components/ui/spinner'
import { retryArrival, useHistoryArrival } from './sync/arrival'

/** Below a list of takes: says that older ones are on their way from the account, or could not be had. */
export function ArrivalNote() {
  const { stage, lacksSome } = useHistoryArrival()
  if (!lacksSome || (stage !== 'arriving' && stage !== 'failed')) return null
  return (
    <output className="flex items-center justify-center gap-2 py-4 text-caption text-ink-soft">
      {stage === 'arriving' ? (
        <>
          <Spinner className="size-3.5" />
          More of your history is on its way…
        </>
      ) : (
        <>
          The rest of your history couldn't be loaded.
          <Button look="secondary" size="small" onClick={retryArrival}>
            Try again
          </Button>
        </>
      )}
    </output>
  )
}
