/*
 * Shows whether recordings are shared and changes that in the account. The switch takes the
 * account's value, or the one remembered from last time while there is none, and a note makes it
 * show off whatever the value is. What the account says is remembered in turn for the next time.
 */
import { useEffect, useState } from 'react'
import { useUpdateSaveAudio } from '../../api/account/settings'
import { SettingsCard, SettingsRow } from '../../components/settings-row'
import { Switch } from '../../components/ui/switch'
import { recall, remember } from '../../storage'
import { useAccountSwitch } from './use-account-switch'

/** Holds what the account said last, until it has been read again. */
const SHARE_AUDIO_KEY = 'wembrix:share-audio-analytics'

export function PrivacySection() {
  const { mutateAsync: save, isPending } = useUpdateSaveAudio()
  // Read once, on mounting. Anything but the text "true" counts as off, and so does having nothing
  // stored.
  const [lastKnown] = useState(() => recall(SHARE_AUDIO_KEY) === 'true')
  const { saved, value, disabled, note, error, change } = useAccountSwitch({
    field: 'saveAudio',
    save,
    settingKey: 'share_audio_analytics',
    failed: "Couldn't change that setting. Please try again.",
  })
  useEffect(() => {
    // Before the account is read, saved is undefined; storing that as text would replace the last
    // answer and read as off.
    if (saved !== undefined) remember(SHARE_AUDIO_KEY, String(saved))
  }, [saved])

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
          onChange={(wanted) => void change(wanted)}
        />
      </SettingsRow>
    </SettingsCard>
  )
}
