/*
 * Offers the delays after which a long dictation is to be confirmed, and saves the chosen one. The
 * row has no message of its own: it clears or sets the one that its parent shows. Analytics hear
 * of a change only after a successful save.
 */
import {
  ACTIVE_CONFIRM_INTERVAL_OPTIONS,
  resolveActiveConfirmIntervalMinutes,
} from '../../../../shared/settings/widget'
import { useAccountInfo } from '../../../api/account/hooks'
import { useUpdateActiveConfirmInterval } from '../../../api/account/settings'
import { SettingsRow } from '../../../components/settings-row'
import { Select } from '../../../components/ui/select'
import { useSettingChanged } from '../use-setting-changed'

/**
 * The select works with strings, so minutes are turned into text here and back into a number in
 * onChange: 10 would become '10' and 'After 10 minutes'.
 */
const items = ACTIVE_CONFIRM_INTERVAL_OPTIONS.map((minutes) => ({
  value: String(minutes),
  label: `After ${minutes} minutes`,
}))

/**
 * The row that says when a long dictation is to be confirmed. It is the only setting of this section that the account
 * keeps.
 */
export function ReminderRow({ onMessage }: { onMessage(message: string | null): void }) {
  const { data: account } = useAccountInfo()
  const { mutateAsync: save, isPending } = useUpdateActiveConfirmInterval()
  const settingChanged = useSettingChanged()
  // Also called while the account has not been read, when it gets undefined.
  const shown = resolveActiveConfirmIntervalMinutes(account?.data.activeConfirmIntervalMinutes)

  async function change(minutes: number): Promise<void> {
    onMessage(null)
    const { ok, message } = await save(minutes)
    // An empty message counts as none and gives way to the general text. Returning here keeps a
    // failed save out of the analytics.
    if (!ok) return onMessage(message || "Couldn't save the reminder delay. Please try again.")
    settingChanged({
      setting_key: 'widget_active_confirm_interval',
      control_type: 'select',
      sync_scope: 'local',
      value: minutes,
      previous_value: shown,
    })
  }

  return (
    <SettingsRow
      title="Active listening reminder"
      hint="Shown once during a long dictation, to confirm Wembrix is still listening."
    >
      <div className="w-60 shrink-0">
        <Select
          label="Active listening reminder"
          placeholder="Select a delay"
          value={String(shown)}
          items={items}
          disabled={isPending}
          onChange={(value) => void change(Number(value))}
        />
      </div>
    </SettingsRow>
  )
}
