// Two settings of the account and of this device that follow one another.

import { useEffect, useRef } from 'react'
import { resolveLocalTimezone } from '../../shared/backend/request'
import { shortcutSettingsToUserHotkeys } from '../../shared/hotkeys/account'
import { useAccountInfo } from '../api/account/hooks'
import { updateUser, useInvalidateAccountInfo } from '../api/account/settings'
import { useAuth } from '../api/session/auth'
import { useTimeZone } from '../components/time-zone'

/** The device's hotkeys follow the account. The other way is the shortcut settings' own business. */
export function useSyncUserShortcuts(): void {
  const { hasOnboarded } = useAuth()
  const { data: account } = useAccountInfo()
  const applied = useRef<string | null>(null)

  useEffect(() => {
    const userId = account?.user.id
    if (!userId || !hasOnboarded) {
      applied.current = null
      return
    }
    const { useOneKeyForBoth, talkShortcut, dictationShortcut } = account.data
    const shortcuts = { useOneKeyForBoth, talkShortcut, dictationShortcut }
    const key = JSON.stringify([userId, shortcuts])
    if (applied.current === key) return
    applied.current = key

    const apply = async () => {
      const { app } = window.conveyor
      const wanted = shortcutSettingsToUserHotkeys(shortcuts)
      const { primaryHotKey, pushToTalkHotKey } = await app.getHotkeys()
      const isSame = primaryHotKey === wanted.primaryHotKey && pushToTalkHotKey === wanted.pushToTalkHotKey
      // Other shortcuts may have come meanwhile.
      if (applied.current === key && !isSame) await app.setHotkeys(wanted)
    }
    void apply().catch(() => {
      if (applied.current === key) applied.current = null
    })
  }, [account, hasOnboarded])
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
  const { token } = useAuth()
  const { data: account } = useAccountInfo()
  const invalidate = useInvalidateAccountInfo()
  const attempted = useRef<string | null>(null)
  const userId = account?.user.id
  const currentTimezone = account?.data.timezone
  const offset = useTimeZone()

  useEffect(() => {
    if (!token || !userId) {
      attempted.current = null
      return
    }
    const attempt = `${userId} ${offset}`
    if (attempted.current === attempt) return
    attempted.current = attempt
    let current = true
    void syncUserTimezone({ currentTimezone }).then(({ updated }) => {
      if (updated && current) void invalidate()
    })
    return () => {
      current = false
    }
  }, [token, userId, currentTimezone, offset, invalidate])
}
