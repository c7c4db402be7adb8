import { useEffect, useState } from 'react'
import type { AuthResult } from '../../../main/ipc/schemas'
import { useAccountInfo } from '../../api/account/hooks'
import { useAuth } from '../../api/session/auth'
import { showSuccessToast } from '../../components/ui/toasts'
import { useSettingChanged } from './use-setting-changed'

interface AccountSwitchOptions {
  field: 'saveAudio' | 'saveTranscriptionHistory'
  save(value: boolean): Promise<AuthResult>
  /** The setting's name in the analytics. */
  settingKey: string
  /** What to say of a failure that has no text of its own. */
  failed: string
}

/**
 * A setting of the account that is on or off. It shows what was chosen while that is being saved, and what the account
 * has when that failed.
 */
export function useAccountSwitch({ field, save, settingKey, failed }: AccountSwitchOptions) {
  const { isAuthenticated } = useAuth()
  const { data: account, isLoading } = useAccountInfo()
  const settingChanged = useSettingChanged()
  const [pending, setPending] = useState<boolean | null>(null)
  const [failure, setFailure] = useState<{ wanted: boolean; text: string } | null>(null)
  const saved = account?.data[field]
  const isUnread = isAuthenticated && !isLoading && saved === undefined
  /** A failure is not shown when the account turns out to have the new value all the same. */
  const error = failure && failure.wanted !== saved ? failure.text : null

  useEffect(() => {
    if (saved === pending) setPending(null)
  }, [saved, pending])

  async function change(value: boolean): Promise<AuthResult> {
    setFailure(null)
    setPending(value)
    const result = await save(value)
    if (result.ok) {
      showSuccessToast('Settings saved')
      settingChanged({
        setting_key: settingKey,
        control_type: 'toggle',
        sync_scope: 'account',
        value,
        previous_value: !value,
      })
    } else {
      setPending(null)
      setFailure({ wanted: value, text: result.message?.trim() || failed })
    }
    return result
  }

  return {
    /** The value in the account; absent while it has not been read. */
    saved,
    value: pending ?? saved,
    disabled: !isAuthenticated || saved === undefined,
    /** A note that stands below the description. */
    note: isAuthenticated ? null : 'Sign in to change this setting.',
    error: error ?? (isUnread ? "This setting couldn't be read. Check your connection." : null),
    clearError: () => setFailure(null),
    change,
  }
}
