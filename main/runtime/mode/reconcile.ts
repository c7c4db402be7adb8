import {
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
  usageAccess: Pick<UsageAccess, 'loaded' | 'canUseCloud' | 'cloudBlockedMessage'>
  currentMode: TranscriptionMode | null
}

interface ModeReconcileDecision {
  nextMode: SttMode
  /** The preference to store with the account. */
  persist: string | null
  notice: string | null
}

/**
 * The account's preference is the mode that the user has chosen. Without credits Basic runs in place of Pro, and the
 * preference stays: with the next credits Pro is back, on every device. Null while it can't be decided.
 */
export function resolveModeReconcile({
  sttModel,
  hasOnboarded,
  usageAccess: { loaded, canUseCloud, cloudBlockedMessage },
  currentMode,
}: ModeReconcileInput): ModeReconcileDecision | null {
  const running: SttMode = currentMode === 'soniox' || currentMode === null ? 'soniox' : 'macos-speech'
  const stored = sttModel ? (resolveUserSttPreference(sttModel) ?? getDefaultSttPreference()).mode : running
  const preferred = hasOnboarded ? stored : 'soniox'
  const persist = sttModel ? null : serializeUserSttPreference(preferred)
  if (!hasOnboarded || preferred === 'macos-speech') return { nextMode: preferred, persist, notice: null }
  // Undecided until the credits are known: Basic may run only for want of them.
  if (running === 'macos-speech' && !loaded) return null
  if (canUseCloud) return { nextMode: 'soniox', persist, notice: null }
  const notice = running === 'soniox' ? (cloudBlockedMessage ?? 'Pro mode requires available credits.') : null
  return { nextMode: 'macos-speech', persist, notice }
}
