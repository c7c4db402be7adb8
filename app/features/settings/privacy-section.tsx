import { useEffect, useState } from 'react'
import { useUpdateSaveAudio } from '../../api/account/settings'
import { SettingsCard, SettingsRow } from '../../components/settings-row'
import { Switch } from '../../components/ui/switch'
import { showSuccessToast } from '../../components/ui/toasts'
import { recall, remember } from '../../storage'
import { useAccountSwitch } from './use-account-switch'
import { useSettingChanged } from './use-setting-changed'

/** What the account said last, for as long as it has not been read again. */
const SHARE_AUDIO_KEY = 'wembrix:share-audio-analytics'

export function PrivacySection() {
  const { mutateAsync: save, isPending } = useUpdateSaveAudio()
  const settingChanged = useSettingChanged()
  const [lastKnown] = useState(() => recall(SHARE_AUDIO_KEY) === 'true')
  const { saved, value, disabled, note, error, change } = useAccountSwitch({
    field: 'saveAudio',
    save,
    failed: "Couldn't change that setting. Please try again.",
  })
  useEffect(() => {
    if (saved !== undefined) remember(SHARE_AUDIO_KEY, String(saved))
  }, [saved])

  async function share(wanted: boolean): Promise<void> {
    const { ok } = await change(wanted)
    if (!ok) return
    showSuccessToast('Settings saved')
    settingChanged({
      setting_key: 'share_audio_analytics',
      control_type: 'toggle',
      sync_scope: 'account',
      value: wanted,
      previous_value: !wanted,
    })
  }

  return (
    <SettingsCard>
      <SettingsRow
        title="Share recordings to improve accuracy"
        titleId="share-recordings"
        hint={
          <>
            When a transcription is saved, Wembrix uploads that recording and its text to help improve
            accuracy. Off by default.
            {note && <span className="mt-1 block">{note}</span>}
          </>
        }
        error={error}
      >
        <Switch
          labelledBy="share-recordings"
          checked={!note && (value ?? lastKnown)}
          disabled={disabled}
          loading={isPending}
          onChange={(wanted) => void share(wanted)}
        />
      </SettingsRow>
    </SettingsCard>
  )
}
