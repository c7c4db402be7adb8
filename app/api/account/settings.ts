// Changing the account's settings. They live on the user record of the auth service, which only the core writes.

import { useMutation, useQueryClient } from '@tanstack/react-query'
import { useCallback } from 'react'
import type { AuthResult } from '../../../main/ipc/schemas'
import type { AccountInfo } from '../../../shared/account/info'
import { getOfflineMessage, isLikelyOfflineError } from '../errors'
import { broadcastInvalidation } from '../query'
import { userKeys } from './keys'

/** Never rejects: what went wrong is in the result. */
export async function updateUser(fields: Record<string, unknown>): Promise<AuthResult> {
  try {
    return await window.conveyor.auth.authUpdateUser(fields)
  } catch (error) {
    // Only a missing connection is explained here: callers have their own words for any other failure.
    return { ok: false, ...(isLikelyOfflineError(error) && { message: getOfflineMessage() }) }
  }
}

const updateUserName = (firstName: string, lastName: string): Promise<AuthResult> =>
  updateUser({ name: `${firstName.trim()} ${lastName.trim()}`.trim() })
const updateDefaultTone = (defaultTone: string) => updateUser({ defaultTone })
const updateAccountProfile = (profile: Record<string, unknown>) => updateUser(profile)
const updateSaveTranscriptionHistory = (saveTranscriptionHistory: boolean) =>
  updateUser({ saveTranscriptionHistory })
const updateSaveAudio = (saveAudio: boolean) => updateUser({ saveAudio })

export function useInvalidateAccountInfo(): () => Promise<void> {
  const cache = useQueryClient()
  return useCallback(() => cache.invalidateQueries({ queryKey: userKeys.accountInfo() }), [cache])
}

/**
 * Writes one field of the account. The new value is shown at once; when the write is refused, the whole record goes
 * back to what it was.
 */
function useOptimisticSetting<V>(field: string) {
  const cache = useQueryClient()
  const queryKey = userKeys.accountInfo()
  return useMutation({
    mutationFn: async (value: V) => {
      await cache.cancelQueries({ queryKey })
      const current = () => cache.getQueryData<AccountInfo | null>(queryKey)
      const before = current()
      if (before) cache.setQueryData(queryKey, { ...before, data: { ...before.data, [field]: value } })
      const result = await updateUser({ [field]: value })
      // Somebody else may have signed in by now.
      const isTheirs = before?.user.id === current()?.user.id
      if (!result.ok && before && isTheirs) cache.setQueryData(queryKey, before)
      // The account is read again after a failure, too: the reading that was on its way has been cancelled, and
      // another setting may have changed since.
      void cache.invalidateQueries({ queryKey })
      return result
    },
  })
}

export const useUpdateActiveConfirmInterval = () =>
  useOptimisticSetting<number>('activeConfirmIntervalMinutes')
export const useUpdateUserModelPreference = (field: string) => useOptimisticSetting<string>(field)

function useAccountWriter<V>(write: (value: V) => Promise<AuthResult>, { broadcast = false } = {}) {
  const invalidate = useInvalidateAccountInfo()
  return useMutation({
    mutationFn: write,
    onSuccess() {
      // The account is read again after a failure, too: the change may have been made, and only its answer lost.
      const reloaded = invalidate()
      if (broadcast) void reloaded.then(() => broadcastInvalidation([userKeys.accountInfo()]))
    },
  })
}

// The dictation runtime works with the following three settings, so the core is told of them as well.
export const useUpdateDefaultTone = () => useAccountWriter(updateDefaultTone, { broadcast: true })
export const useUpdateAccountProfile = () => useAccountWriter(updateAccountProfile, { broadcast: true })
export const useUpdateSaveAudio = () => useAccountWriter(updateSaveAudio, { broadcast: true })

export const useUpdateSaveTranscriptionHistory = () => useAccountWriter(updateSaveTranscriptionHistory)
export const useUpdateUserName = () =>
  useAccountWriter(({ firstName, lastName }: { firstName: string; lastName: string }) =>
    updateUserName(firstName, lastName),
  )
