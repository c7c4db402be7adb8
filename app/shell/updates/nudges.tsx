/*
 * Shows two buttons about updates, each of which renders nothing while there is nothing to say.
 * One follows the state of the automatic updater and restarts or tries again. The other follows
 * the policy of the backend and leads to a download in the browser, so it doesn't depend on the
 * updater.
 */
import { Download, RotateCw } from 'lucide-react'
import { useAnalytics } from '../../analytics/use-analytics'
import { useAutoUpdate } from '../../api/updates/auto-update'
import { Button } from '../../components/ui/button'
import { Tooltip } from '../../components/ui/tooltip'
import { useBackendUpdateNudge } from './minimum-version'

/** A button that shows when a new version waits for a restart, or could not be downloaded. */
export function UpdateNudgeButton({ className = '' }: { className?: string }) {
  const { state, installUpdate, checkForUpdates } = useAutoUpdate()
  // The click handlers here swallow a rejected promise, so it doesn't surface as an unhandled
  // rejection; what the button shows comes from the state alone. The dot pulses four times and
  // then rests.
  if (state.status === 'downloaded') {
    return (
      <Tooltip text="Restart the app to update" side="top">
        <Button size="small" className={className} onClick={() => void installUpdate().catch(() => {})}>
          <RotateCw className="size-3.5" aria-hidden />
          Restart to update
          <span
            className="size-1.5 animate-dot rounded-pill bg-accent"
            style={{ animationIterationCount: 4 }}
            aria-hidden
          />
        </Button>
      </Tooltip>
    )
  }
  if (state.status !== 'error') return null
  // A refused update gets its message as plain text, with no button to try again.
  if (state.isRefused) return <p className={`text-caption text-ink-soft ${className}`}>{state.message}</p>
  return (
    <Tooltip text="Couldn't download the update. Click to try again." side="top">
      <Button
        look="secondary"
        size="small"
        title={state.message}
        className={`text-ink-soft ${className}`}
        onClick={() => void checkForUpdates().catch(() => {})}
      >
        Update failed – Retry
      </Button>
    </Tooltip>
  )
}

/** A button that shows for as long as the application is older than the backend can work with. */
export function BackendUpdateNudgeButton() {
  const nudge = useBackendUpdateNudge()
  // Called before the early return, because hooks must run in the same order on each render.
  const { capture } = useAnalytics()
  if (!nudge.show) return null
  const { currentVersion, minimumDesktopVersion, downloadUrl } = nudge
  // An empty message from the backend falls back to the default text as well.
  const message =
    nudge.message ||
    `Wembrix ${minimumDesktopVersion} or newer is required. Download the latest installer from our website.`

  function download(): void {
    capture('button_clicked', {
      button_id: 'update_policy_download',
      feature: 'updater',
      surface: 'main_window',
      control_type: 'button',
      action_type: 'external',
      from_version: currentVersion,
      minimum_desktop_version: minimumDesktopVersion,
    })
    void window.conveyor.window.webOpenUrl(downloadUrl)
  }
  // The label replaces the button's inner text for screen readers and carries the whole message,
  // while the visible text is cut after three lines.
  return (
    <Tooltip
      text={`You're on v${currentVersion}. Install v${minimumDesktopVersion} or newer. This opens your browser.`}
      side="top"
    >
      <button
        type="button"
        aria-label={`Update required. ${message}`}
        onClick={download}
        className="w-full rounded-card border border-pro bg-pro-soft p-3 text-left transition-colors hover:bg-pro/30"
      >
        <span className="flex items-center gap-2 font-medium text-ink-strong">
          <Download className="size-4" aria-hidden />
          Update required
        </span>
        <span className="mt-1 line-clamp-3 text-caption text-ink-soft">{message}</span>
      </button>
    </Tooltip>
  )
}
