import { useEffect } from 'react'
import type { TranscriptionMode } from '../../main/ipc/schemas'
import {
  getCloudSttAccess,
  resolveUserSttPreference,
  serializeUserSttPreference,
} from '../../shared/account/access'
import { debugLog } from '../analytics/client'
import { useAnalytics } from '../analytics/use-analytics'
import { useAccountInfo, useUsage } from '../api/account/hooks'
import { useUpdateUserModelPreference } from '../api/account/settings'
import { toUserMessage } from '../api/errors'
import { showErrorToast } from '../components/ui/toasts'
import { type SaveMode, scheduleTranscriptionModeCommit } from './mode-commits'
import { blockWhileDictating } from './session-lock'
import {
  ensureTranscriptionModeLoaded,
  getTranscriptionModeState,
  LOCAL_TRANSCRIPTION_MODE_CHANGED_EVENT,
  markTranscriptionModeReconciled,
  tellCoreOfMode,
  useTranscriptionModeState,
} from './transcription-mode'

const FALLBACK_MODE = 'soniox'

/** The mode in force and the one way to change it. */
export function useLocalTranscription() {
  const { mode: knownMode, ready } = useTranscriptionModeState()
  const { data: usage } = useUsage()
  const { data: account } = useAccountInfo()
  const { capture } = useAnalytics()
  const { mutateAsync: savePreference } = useUpdateUserModelPreference('sttModel')
  const access = getCloudSttAccess(usage)
  const mode = knownMode ?? FALLBACK_MODE

  useEffect(() => void ensureTranscriptionModeLoaded(), [])

  async function persist(nextMode: TranscriptionMode): Promise<void> {
    const serialized = serializeUserSttPreference(nextMode)
    try {
      const { ok, message } = await savePreference(serialized)
      debugLog('[mode-switch] persist result', { serialized, ok, message })
      if (!ok) showErrorToast("Couldn't save your mode preference. Please try again.")
    } catch (error) {
      debugLog('[mode-switch] persist threw', { serialized, message: String(error) })
    }
  }

  const save: SaveMode = (nextMode, previousMode) => {
    void persist(nextMode)
    capture('setting_changed', {
      setting_key: 'transcription_engine',
      control_type: 'select',
      sync_scope: 'account',
      value: nextMode,
      previous_value: previousMode,
    })
  }

  async function switchMode(newMode: TranscriptionMode): Promise<void> {
    debugLog('[mode-switch] requested', { from: mode, to: newMode, canUseCloud: access.canUseCloud })
    if (blockWhileDictating('Finish or cancel the current dictation before switching modes.')) return
    if (newMode === 'soniox' && !access.canUseCloud) {
      markTranscriptionModeReconciled('macos-speech')
      showErrorToast(access.toastMessage ?? 'Cloud transcription requires available credits.')
      return
    }
    const effective = newMode === 'local' ? 'macos-speech' : newMode
    const previous = getTranscriptionModeState().mode ?? mode
    // Basic may run for want of credits, while Pro is still what the user has chosen.
    const preferred = resolveUserSttPreference(account?.data.sttModel)?.mode
    const chosen = effective === previous && preferred ? preferred : previous
    // The window shows the new mode before the core has answered.
    markTranscriptionModeReconciled(effective)
    if (effective === chosen) return
    try {
      await tellCoreOfMode(effective)
    } catch (error) {
      debugLog('[mode-switch] failed', { to: effective, message: String(error) })
      if (getTranscriptionModeState().mode === effective) markTranscriptionModeReconciled(previous)
      showErrorToast(toUserMessage(error, "Couldn't switch modes. Please try again."))
      return
    }
    window.dispatchEvent(
      new CustomEvent(LOCAL_TRANSCRIPTION_MODE_CHANGED_EVENT, { detail: { mode: effective } }),
    )
    scheduleTranscriptionModeCommit(effective, chosen, save)
  }

  return { mode, isModeReady: ready, cloudModeDisabled: !access.canUseCloud, switchMode }
}
