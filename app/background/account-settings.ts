// Two settings of the account and of this device that follow one another.

import { resolveLocalTimezone } from '../../shared/backend/request'
import { shortcutSettingsToUserHotkeys } from '../../shared/hotkeys/account'
import { useAccountInfo } from '../api/account/hooks'
import { updateUser, useInvalidateAccountInfo } from '../api/account/settings'
import { useAuth } from '../api/session/auth'
import { useTimeZone } from '../components/time-zone'
import { useOncePerUser } from './once-per-user'

/** Sets the device's hotkeys to those of the account. The shortcut settings themselves write both. */
export function useSyncUserShortcuts(): void {
  const { hasOnboarded } = useAuth()
  const { data: account } = useAccountInfo()
  const wanted = account && hasOnboarded ? shortcutSettingsToUserHotkeys(account.data) : null

  useOncePerUser(async (_userUid, isCurrent) => {
    const { app } = window.conveyor
    const { primaryHotKey, pushToTalkHotKey } = await app.getHotkeys()
    const isSame = primaryHotKey === wanted?.primaryHotKey && pushToTalkHotKey === wanted.pushToTalkHotKey
    // Other shortcuts may have come meanwhile.
    if (wanted && isCurrent() && !isSame) await app.setHotkeys(wanted)
    return true
  }, wanted && JSON.stringify(wanted))
}

interface TimezoneSyncResult {
  ok: boolean
  updated: boolean
  timezone: string | null
  message?: string
}

async function syncUserTimezone({
  currentTimezone,
}: {
  currentTimezone?: string | null
}): Promise<TimezoneSyncResult> {
  const timezone = resolveLocalTimezone()
  if (!timezone || timezone === currentTimezone?.trim()) return { ok: true, updated: false, timezone }
  const { ok, message } = await updateUser({ timezone })
  return { ok, updated: ok, timezone, ...(!ok && { message }) }
}

/** Tells the account where this device is, at most once for each user and window in a time zone. */
export function useSyncUserTimezone(): void {
  const { data: account } = useAccountInfo()
  const invalidate = useInvalidateAccountInfo()
  const offset = useTimeZone()

  useOncePerUser(
    async () => {
      const { updated } = await syncUserTimezone({ currentTimezone: account?.data.timezone })
      if (updated) void invalidate()
      return true
    },
    account ? String(offset) : null,
  )
}
