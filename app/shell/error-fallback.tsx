import { ChevronDown, RefreshCw, TriangleAlert } from 'lucide-react'
import { useEffect } from 'react'
import { Button } from '../components/ui/button'
import { ACTIVE_NAV_STORAGE_KEY } from '../navigation/navigation'
import { forget } from '../storage'

/** Shown when the page fails as it is drawn. It uses nothing of the application, for that might be what has failed. */
export function ErrorFallback({ error }: { error?: { message: string; stack?: string } }) {
  // The page that was open may be what fails: opened again at the next start, it would leave no way past it.
  useEffect(() => forget(ACTIVE_NAV_STORAGE_KEY), [])
  return (
    <div className="drag-area grid h-full place-items-center overflow-y-auto bg-paper p-8">
      <div role="alert" className="no-drag-area flex w-full max-w-[28rem] flex-col items-center text-center">
        <span className="grid size-16 place-items-center rounded-full bg-danger-soft text-danger">
          <TriangleAlert className="size-7" aria-hidden />
        </span>
        <h1 className="mt-6 text-title font-semibold text-ink-strong">Wembrix ran into a problem</h1>
        <p className="mt-2 text-ink-soft">
          Reload Wembrix to carry on. If it keeps happening, send us a report from Report an issue.
        </p>
        {error && <ErrorDetails {...error} />}
        <Button size="large" className="mt-8 w-full" onClick={() => location.reload()}>
          <RefreshCw className="size-4" aria-hidden />
          Reload Wembrix
        </Button>
      </div>
    </div>
  )
}

function ErrorDetails({ message, stack }: { message: string; stack?: string }) {
  const block = 'mt-1 mb-3 overflow-auto rounded-control bg-ink/5 p-3 select-text'
  return (
    <details className="group mt-6 w-full">
      <summary className="mx-auto flex w-fit cursor-pointer list-none items-center gap-1 rounded-pill border border-line-strong px-3 py-1 text-caption font-medium">
        Error Details
        <ChevronDown className="size-3.5 transition-transform group-open:rotate-180" aria-hidden />
      </summary>
      <div className="mt-4 text-left text-caption">
        <p className="font-medium">Error Message</p>
        <pre className={block}>{message}</pre>
        {stack && (
          <>
            <p className="font-medium">Stack Trace</p>
            <pre className={`${block} max-h-32 text-[11px]`}>{stack}</pre>
          </>
        )}
      </div>
    </details>
  )
}
