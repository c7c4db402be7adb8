import { useMutation } from '@tanstack/react-query'
import { useEffect, useEffectEvent, useState } from 'react'
import type { AuthResult } from '../../../main/ipc/schemas'
import {
  normalizeShortcutSettings,
  type ShortcutSettings,
  userHotkeysToShortcutSettings,
} from '../../../shared/hotkeys/account'
import { DEFAULT_HOTKEYS, isUnifiedTrigger, type UserHotkeys } from '../../../shared/hotkeys/vocabulary'
import { useAnalytics } from '../../analytics/use-analytics'
import { updateUser, useInvalidateAccountInfo } from '../../api/account/settings'
import { toUserMessage, UserFacingError } from '../../api/errors'
import { useAuth } from '../../api/session/auth'
import { differing } from './pair'
import { readStoredHotkeys } from './stored'

const FAILED = "Couldn't save your shortcuts. Please try again."

function updateShortcutSettings(settings: ShortcutSettings): Promise<AuthResult> {
  const { useOneKeyForBoth, talkShortcut, dictationShortcut } = normalizeShortcutSettings(settings)
  return updateUser({ useOneKeyForBoth, talkShortcut, dictationShortcut })
}

function useUpdateShortcutSettings() {
  const invalidateAccount = useInvalidateAccountInfo()
  return useMutation({
    mutationFn: updateShortcutSettings,
    onSuccess({ ok }) {
      if (ok) void invalidateAccount()
    },
  })
}

/** Where somebody changes a shortcut. */
export type ShortcutSurface = 'settings' | 'onboarding'

export type HotkeyPair = ReturnType<typeof useHotkeyPair>

/** The two hotkeys as they are shown, saved with every change: on this device, then in the account. */
export function useHotkeyPair(surface: ShortcutSurface) {
  const { isAuthenticated } = useAuth()
  const { mutateAsync: updateAccount } = useUpdateShortcutSettings()
  const { capture } = useAnalytics()
  const [pair, setPair] = useState(DEFAULT_HOTKEYS)
  /** What has reached the device and the account; a failed change is still missing here. */
  const [saved, setSaved] = useState(DEFAULT_HOTKEYS)
  const [isSaving, setSaving] = useState(false)
  const [error, setError] = useState<string | null>(null)

  const follow = useEffectEvent((stored: UserHotkeys | null) => {
    if (!stored || isSaving || error !== null) return
    setPair(stored)
    setSaved(stored)
  })
  useEffect(() => {
    // Another device may have changed them, of which the account tells at any time.
    const read = () => void readStoredHotkeys().then(follow)
    read()
    window.addEventListener('wembrix:hotkeys-updated', read)
    return () => window.removeEventListener('wembrix:hotkeys-updated', read)
  }, [])

  async function save(wanted: UserHotkeys): Promise<void> {
    setPair(wanted)
    // After a failure nobody knows which hotkeys this device and the account have, so both are sent, even when
    // somebody has gone back to the old ones.
    const patch = error === null ? differing(wanted, saved) : wanted
    if (isSaving || Object.keys(patch).length === 0) return
    setSaving(true)
    setError(null)
    try {
      const storing = window.conveyor.app.setHotkeys(patch)
      // The account is told in the same moment: the next start goes by it, and somebody may quit right now.
      const telling = isAuthenticated ? updateAccount(userHotkeysToShortcutSettings(wanted)) : null
      const stored = await storing
      const next = stored?.primaryHotKey ? { ...wanted, ...stored } : wanted
      setPair(next)
      const told = await telling
      if (told && !told.ok) throw new UserFacingError(told.message)
      setSaved(next)
      capture('setting_changed', {
        surface,
        setting_key: 'hotkeys',
        control_type: 'shortcut',
        sync_scope: isAuthenticated ? 'account' : 'local',
        changed_fields: [
          ...(patch.primaryHotKey ? ['primary_hotkey'] : []),
          ...(patch.pushToTalkHotKey ? ['push_to_talk_hotkey'] : []),
        ],
        value: next.primaryHotKey,
        previous_value: saved.primaryHotKey,
        push_to_talk_hotkey: next.pushToTalkHotKey,
        previous_push_to_talk_hotkey: saved.pushToTalkHotKey,
      })
    } catch (failure) {
      // The pair stays as the user chose it, and is sent again with the next change or when they ask for it.
      setError(toUserMessage(failure, FAILED))
    }
    setSaving(false)
  }

  return { pair, isOneKey: isUnifiedTrigger(pair), isSaving, error, save }
}
