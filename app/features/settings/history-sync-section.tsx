/*
 * Two rows decide whether transcriptions are saved to the account and when old ones are deleted.
 * Each row holds the state of its own dialog and shares none with the other. Both ask before the
 * weightier step: turning the saving on goes through a dialog, and so does an auto-delete choice
 * that would remove takes right away. The harmless direction is carried out without a question.
 */
import { useState } from 'react'
import { toBackendUserUid } from '../../../shared/account/uid'
import { useUpdateSaveTranscriptionHistory } from '../../api/account/settings'
import { useAuth } from '../../api/session/auth'
import { ConfirmDialog } from '../../components/confirm-dialog'
import { SettingsCard, SettingsRow } from '../../components/settings-row'
import { Select } from '../../components/ui/select'
import { Switch } from '../../components/ui/switch'
import { showErrorToast, showSuccessToast } from '../../components/ui/toasts'
import {
  countTakesThatGo,
  HISTORY_AUTO_DELETE_OPTIONS,
  type HistoryAutoDelete,
  setHistoryAutoDelete,
  useHistoryAutoDeleteSetting,
} from '../../history/auto-delete'
import { HistorySyncEnableDialog } from '../../history/sync/sync-enable-dialog'
import { useAccountSwitch } from './use-account-switch'
import { useSettingChanged } from './use-setting-changed'

export function HistorySyncSection() {
  return (
    <SettingsCard>
      <CloudHistoryRow />
      <AutoDeleteRow />
    </SettingsCard>
  )
}

/**
 * The switch handles its directions differently: off calls change(false) at once, while on merely
 * opens the dialog, which calls change(true) through its callback. Without a note, a value that is
 * not known yet shows as on. With a note the switch shows off, even if the value is true.
 */
function CloudHistoryRow() {
  const { apiFetch, token } = useAuth()
  const [isTurningOn, setTurningOn] = useState(false)
  const { mutateAsync: save, isPending } = useUpdateSaveTranscriptionHistory()
  const { value, disabled, note, error, clearError, change } = useAccountSwitch({
    field: 'saveTranscriptionHistory',
    save,
    settingKey: 'save_transcription_history',
    failed: "Couldn't change history sync. Please try again.",
  })

  // An error from an earlier attempt would otherwise stay on the row while the dialog starts a new
  // one.
  function turnOn(): void {
    clearError()
    setTurningOn(true)
  }

  return (
    <SettingsRow
      title="Save transcription history"
      titleId="cloud-history"
      hint={
        <>
          Transcriptions are stored in your account and synced across devices.
          {note && <span className="mt-1 block">{note}</span>}
        </>
      }
      error={error}
    >
      <Switch
        labelledBy="cloud-history"
        checked={!note && (value ?? true)}
        disabled={disabled}
        loading={isPending}
        onChange={(wanted) => (wanted ? turnOn() : void change(false))}
      />
      <HistorySyncEnableDialog
        open={isTurningOn}
        onOpenChange={setTurningOn}
        userBackendUid={toBackendUserUid(token)}
        apiFetch={apiFetch}
        onEnableCloudHistory={async () => {
          const result = await change(true)
          // The dialog says itself what went wrong.
          clearError()
          // The dialog needs the result to tell how it went, now that the row no longer shows an
          // error.
          return result
        }}
      />
    </SettingsRow>
  )
}

const labelOf = (choice: HistoryAutoDelete) =>
  HISTORY_AUTO_DELETE_OPTIONS.find(({ value }) => value === choice)?.label

/**
 * A choice takes one step or two. The takes it would remove are counted first; with none it is set
 * right away, otherwise the value and the count wait in the question until the dialog confirms.
 * Closing the dialog drops both, and the select still shows the old choice, because nothing was
 * set.
 */
function AutoDeleteRow() {
  const choice = useHistoryAutoDeleteSetting()
  const settingChanged = useSettingChanged()
  const [question, setQuestion] = useState<{ value: HistoryAutoDelete; count: number } | null>(null)

  async function choose(value: HistoryAutoDelete): Promise<void> {
    try {
      const count = await countTakesThatGo(value)
      // With a count of 3 the title reads "Delete 3 transcriptions now?", and with 1 it says "one
      // transcription". A count of 0 never reaches the dialog.
      if (count > 0) setQuestion({ value, count })
      else change(value)
    } catch {
      // When the takes can't be counted, the setting stays as it was, since nobody could be told
      // what would go.
      showErrorToast("Couldn't change that setting. Please try again.")
    }
  }

  function change(value: HistoryAutoDelete): void {
    setHistoryAutoDelete(value)
    showSuccessToast('Settings saved')
    // The previous value is right even after the new one has been set, because choice belongs to
    // the render in which this function was made.
    settingChanged({
      setting_key: 'history_auto_delete',
      control_type: 'select',
      sync_scope: 'device',
      value,
      previous_value: choice,
    })
  }

  return (
    <SettingsRow
      title="Auto-delete history"
      hint="Permanently deletes older transcriptions from this device and your account."
    >
      <div className="w-40 shrink-0">
        <Select
          label="Auto-delete history"
          value={choice}
          items={HISTORY_AUTO_DELETE_OPTIONS}
          onChange={(value) => void choose(value as HistoryAutoDelete)}
        />
      </div>
      {question && (
        <ConfirmDialog
          open
          onOpenChange={() => setQuestion(null)}
          title={`Delete ${question.count === 1 ? 'one transcription' : `${question.count} transcriptions`} now?`}
          description={`"${labelOf(question.value)}" removes ${question.count === 1 ? 'it' : 'them'} for good from this device and your account.`}
          onConfirm={() => change(question.value)}
        />
      )}
    </SettingsRow>
  )
}
