/*
 * Shows the preferred microphone in a select and keeps another one as soon as it is chosen. The
 * items are built from the devices on each render, and a choice that is not among them puts an
 * error on the row. Keeping comes first, then the toast and the report of the change, so a choice
 * that could not be kept is not reported.
 */
import { SettingsCard, SettingsRow } from '../../components/settings-row'
import { Select } from '../../components/ui/select'
import { showErrorToast, showSuccessToast } from '../../components/ui/toasts'
import { toMicrophoneItems } from '../../dictation/microphone/devices'
import { usePreferredAudioInput } from '../../dictation/microphone/preferred'
import { SectionPicture } from './section-picture'
import { useSettingChanged } from './use-setting-changed'
import { NOT_SAVED } from './widget/device-settings'

export function AudioInputSection() {
  const { devices, loading, chosen, choose: keep } = usePreferredAudioInput()
  const settingChanged = useSettingChanged()
  const items = toMicrophoneItems(devices)
  // While the devices are still being looked for, the list may lack the chosen one, so its absence
  // counts only after loading.
  const isGone = !loading && !items.some(({ value }) => value === chosen)

  async function choose(value: string): Promise<void> {
    if (!(await keep(value))) {
      // Here chosen is still the value from the render in which the select was used, so this asks
      // for the former choice again. Nothing waits for the result.
      void keep(chosen)
      return showErrorToast(NOT_SAVED)
    }
    showSuccessToast('Settings saved')
    settingChanged({
      setting_key: 'microphone',
      control_type: 'select',
      sync_scope: 'local',
      value,
      value_label: items.find((item) => item.value === value)?.label ?? 'Unknown microphone',
    })
  }

  return (
    <>
      <SettingsCard>
        <SettingsRow
          title="Preferred microphone"
          hint="Wembrix listens through this microphone by default."
          error={isGone && 'The microphone you chose is not plugged in.'}
        >
          <div className="w-60">
            <Select
              label="Preferred microphone"
              placeholder={loading ? 'Looking for microphones…' : 'Select a microphone'}
              value={chosen}
              items={items}
              disabled={loading}
              onChange={(value) => void choose(value)}
            />
          </div>
        </SettingsRow>
      </SettingsCard>
      <SectionPicture name="test_mic" />
    </>
  )
}
