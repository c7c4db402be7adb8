/*
 * Puts transcription into 'soniox' mode on this device, announces that to the window, and lets the
 * hook store the matching model in the account. The order matters: the account is updated only
 * once the device has switched.
 */
import { useEffect, useRef } from 'react'
import { DEFAULT_SONIOX_STT_MODEL } from '../../../../shared/account/access'
import { updateUser, useInvalidateAccountInfo } from '../../../api/account/settings'
import { LOCAL_TRANSCRIPTION_MODE_CHANGED_EVENT } from '../../../dictation/transcription-mode'

export async function switchToPro(): Promise<void> {
  await window.conveyor.localTranscription.setMode('soniox')
  window.dispatchEvent(
    new CustomEvent(LOCAL_TRANSCRIPTION_MODE_CHANGED_EVENT, { detail: { mode: 'soniox' } }),
  )
}

/** Switches to Pro, with which everybody begins, on this device and in the account. */
export function useProFromTheStart(userId: string | undefined): void {
  const invalidateAccount = useInvalidateAccountInfo()
  const isDone = useRef(false)
  useEffect(() => {
    if (!userId || isDone.current) return
    let isShown = true
    // Set before the first wait, so that a rerun of the effect cannot start a second switch; a
    // failure clears it for a later run.
    isDone.current = true
    void (async () => {
      try {
        await switchToPro()
      } catch {
        isDone.current = false
        return
      }
      const { ok } = await updateUser({ sttModel: DEFAULT_SONIOX_STT_MODEL })
      if (ok && isShown) void invalidateAccount()
    })()
    return () => {
      isShown = false
    }
  }, [userId, invalidateAccount])
}
