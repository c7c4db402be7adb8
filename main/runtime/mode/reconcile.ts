import {
  DEFAULT_MACOS_SPEECH_STT_MODEL,
  getDefaultSttPreference,
  resolveUserSttPreference,
  type SttMode,
  serializeUserSttPreference,
} from '../../../shared/account/access'
import type { UsageAccess } from '../../backend/account/snapshot'
import type { TranscriptionMode } from '../../ipc/schemas'

interface ModeReconcileInput {
  sttModel: string
  hasOnboarded: boolean
  usageAccess: UsageAccess
  currentMode: TranscriptionMode | null
}

interface ModeReconcileDecision {
  nextMode: SttMode
  /** The preference to store with the account. */
  persist: string | null
  notice: string | null
}

/** The account's preference and the running mode agree, except that without credits only Basic may run. */
export function resolveModeReconcile({
  sttModel,
  hasOnboarded,
  usageAccess: { canUseCloud, cloudBlockedMessage, effectiveSttMode },
  currentMode,
}: ModeReconcileInput): ModeReconcileDecision {
  const running: SttMode = currentMode === 'soniox' || currentMode === null ? 'soniox' : 'macos-speech'
  const stored = sttModel ? effectiveSttMode : canUseCloud ? running : 'macos-speech'
  const nextMode = hasOnboarded ? stored : 'soniox'

  if (hasOnboarded && !canUseCloud && sttModel !== DEFAULT_MACOS_SPEECH_STT_MODEL) {
    const preferred = (resolveUserSttPreference(sttModel) ?? getDefaultSttPreference()).mode
    const losesPro = preferred === 'soniox' || currentMode === 'soniox'
    return {
      nextMode,
      persist: DEFAULT_MACOS_SPEECH_STT_MODEL,
      notice: losesPro ? (cloudBlockedMessage ?? 'Pro mode requires available credits.') : null,
    }
  }
  return { nextMode, persist: sttModel ? null : serializeUserSttPreference(nextMode), notice: null }
}
