/*
 * Shows the app's version next to a single button that checks for, downloads or installs an
 * update. The updater's status drives it all: `press` picks the action from it,
 * `getUpdateActionLabel` the words, and `isBusy` whether the button can be pressed. The only local
 * state is a short spin after a press.
 */
import { RefreshCw } from 'lucide-react'
import { useEffect, useState } from 'react'
import { useAnalytics } from '../../../analytics/use-analytics'
import { useAppVersion } from '../../../api/updates/app-version'
import { useAutoUpdate } from '../../../api/updates/auto-update'
import { SettingsCard, SettingsRow } from '../../../components/settings-row'
import { Tooltip } from '../../../components/ui/tooltip'
import { formatLastCheckedLabel, getUpdateActionLabel } from './update-label'

/**
 * Keeps the icon turning for a moment, so that a check which ends at once still visibly answers
 * the press.
 */
const SPIN_AFTER_PRESS_MS = 1000

export function AboutSection() {
  const { state, lastCheckedAt, checkForUpdates, downloadUpdate, installUpdate } = useAutoUpdate({
    autoCheckOnMount: false,
  })
  const { capture, captureOnce } = useAnalytics()
  const version = useAppVersion()
  const [isPressed, setPressed] = useState(false)

  useEffect(() => {
    captureOnce('settings:about:viewed', 'screen_viewed', {
      screen: 'settings',
      screen_type: 'section',
      section: 'about',
      surface: 'settings',
    })
  }, [captureOnce])
  // The second counts from the press that started the spin. Another press in that time leaves the
  // state at true, so this effect does not run again and the timer is not extended.
  useEffect(() => {
    if (!isPressed) return
    const timer = setTimeout(() => setPressed(false), SPIN_AFTER_PRESS_MS)
    return () => clearTimeout(timer)
  }, [isPressed])

  function press(): void {
    // The button's id and its action are chosen as a pair, so that what is reported matches what
    // is run. Every status besides 'available' and 'downloaded', including 'error', leads to a new
    // check.
    const [button, act] =
      state.status === 'available'
        ? (['update_download', downloadUpdate] as const)
        : state.status === 'downloaded'
          ? (['update_install', installUpdate] as const)
          : (['update_check', checkForUpdates] as const)
    setPressed(true)
    capture('button_clicked', {
      button_id: button,
      feature: 'updater',
      screen: 'settings',
      surface: 'settings',
      control_type: 'button',
      action_type: 'submit',
    })
    // A failure needs no words here, because the updater tells what became of it.
    void act().catch(() => {})
  }

  const label = getUpdateActionLabel(state)
  // An empty label is falsy, which leaves the extra line out of the hint.
  const lastChecked = formatLastCheckedLabel(lastCheckedAt)
  // A download disables the button but does not turn the icon, since its progress stands in the
  // label. The span around the button gives the tooltip something to hover, as a disabled button
  // may swallow pointer events.
  const isBusy = state.status === 'checking' || state.status === 'downloading'
  return (
    <SettingsCard>
      <SettingsRow
        title="Version"
        hint={
          <>
            The version of Wembrix you're running.
            {lastChecked && <span className="mt-0.5 block">{lastChecked}</span>}
          </>
        }
      >
        <span className="text-ink tabular-nums select-text">
          {version === undefined ? 'Loading…' : (version ?? 'Unavailable')}
        </span>
        <Tooltip text={label}>
          <span className="flex rounded-control">
            <button
              type="button"
              aria-label={label}
              disabled={isBusy}
              onClick={press}
              className="grid size-9 place-items-center rounded-control border border-line-strong text-ink-soft transition-colors hover:border-ink-faint hover:text-ink disabled:opacity-50"
            >
              <RefreshCw
                className={`size-4 ${state.status === 'checking' || isPressed ? 'animate-spin' : ''}`}
                aria-hidden
              />
            </button>
          </span>
        </Tooltip>
      </SettingsRow>
    </SettingsCard>
  )
}
