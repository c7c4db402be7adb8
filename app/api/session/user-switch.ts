import { useQueryClient } from '@tanstack/react-query'
import { useEffect, useState } from 'react'
import { toBackendUserUid } from '../../../shared/account/uid'
import { forget, recall, remember } from '../../storage'
import { useAccountInfo } from '../account/hooks'
import { subscribeHistoryChanged } from '../takes/changes'
import { CLEARING_RETRY_MS, useClearing } from './clearing'
import { clearUserSpecificData, LAST_USER_EMAIL_KEY, LAST_USER_ID_KEY } from './local-data'

/**
 * A user who signs in after another one waits until what the other left on this device is gone. Only then is the
 * new user's id written down, so that a clearing that was cut short begins again at the next start.
 *
 * Returns whether the signed-in user may come in.
 */
export function useUserSwitch(token: string | null | undefined): boolean {
  const cache = useQueryClient()
  const isClearing = useClearing(token)
  const [lastUser, setLastUser] = useState(() => recall(LAST_USER_ID_KEY))
  const { user } = useAccountInfo().data ?? {}
  const email = user?.id === toBackendUserUid(token) ? user.email : null

  useEffect(() => {
    if (!token || isClearing) return
    const enter = () => {
      remember(LAST_USER_ID_KEY, token)
      setLastUser(token)
    }
    if (!lastUser || lastUser === token) return enter()

    let timer: ReturnType<typeof setTimeout> | undefined
    let isCurrent = true
    const clear = async () => {
      const cleared = await clearUserSpecificData()
      if (!isCurrent) return
      if (!cleared) {
        timer = setTimeout(clear, CLEARING_RETRY_MS)
        return
      }
      void cache.resetQueries()
      enter()
    }
    void clear()
    return () => {
      isCurrent = false
      clearTimeout(timer)
    }
  }, [token, lastUser, isClearing, cache])

  useEffect(() => {
    if (!token || isClearing || lastUser !== token) return
    // A full disk may not have taken the id, and the next start would then clear what has been said since. So it is
    // written again with every change of the history. The web view writes down only what is new to it.
    return subscribeHistoryChanged(() => {
      forget(LAST_USER_ID_KEY)
      remember(LAST_USER_ID_KEY, token)
    })
  }, [token, lastUser, isClearing])

  useEffect(() => {
    if (email && !isClearing && lastUser === token) remember(LAST_USER_EMAIL_KEY, email)
  }, [token, email, lastUser, isClearing])

  return !isClearing && (!lastUser || lastUser === token)
}
