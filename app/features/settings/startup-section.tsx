/*
 * Shows whether the app starts at login and changes that through the core. The switch follows the
 * core's answers and not the click, and is busy from the first drawing until the first read has
 * ended, whether it succeeded or not. A failed read leaves it off.
 */
import { useEffect, useState } from 'react'
import { SettingsCard, SettingsRow } from '../../components/settings-row'
import { Switch } from '../../components/ui/switch'
import { showErrorToast } from '../../components/ui/toasts'

const FAILED = "Couldn't change launch at login. Please try again."

export function StartupSection() {
  const [isOn, setOn] = useState(false)
  const [isBusy, setBusy] = useState(true)
  /** On Linux the desktop itself keeps the list of programs that start with it. */
  const isLinux = navigator.platform.startsWith('Linux')

  useEffect(() => {
    window.conveyor.app
      .getLaunchAtLogin()
      .then(setOn)
      .catch(() => {})
      .finally(() => setBusy(false))
  }, [])

  async function change(wanted: boolean): Promise<void> {
    setBusy(true)
    try {
      const enabled = await window.conveyor.app.setLaunchAtLogin(wanted)
      setOn(enabled)
      // The core may answer without having done what was asked. If true was wanted and false comes
      // back, the switch shows off and the toast explains it.
      if (enabled !== wanted) showErrorToast(FAILED)
    } catch {
      // The switch was not touched before the call, so it still shows the earlier value.
      showErrorToast(FAILED)
    }
    setBusy(false)
  }

  return (
    <SettingsCard>
      <SettingsRow
        title="Launch at login"
        titleId="launch-at-login"
        hint={
          isLinux
            ? "Your desktop decides which programs start with it. Add Wembrix to the startup applications in your desktop's settings."
            : 'Start Wembrix automatically when you sign in to your computer.'
        }
      >
        {!isLinux && (
          <Switch
            labelledBy="launch-at-login"
            checked={isOn}
            loading={isBusy}
            onChange={(wanted) => void change(wanted)}
          />
        )}
      </SettingsRow>
    </SettingsCard>
  )
}
