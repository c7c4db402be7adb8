import { serializeUserSttPreference } from '../../../shared/account/access'
import type { TranscriptionMode } from '../../ipc/schemas'
import type { AccountDataPort, ModePort } from '../ports'

interface ModeControlDeps {
  getMode(): TranscriptionMode
  applyMode(mode: TranscriptionMode): Promise<void>
  updateUser: AccountDataPort['updateUser']
}

export const createModeControl = ({ getMode, applyMode, updateUser }: ModeControlDeps): ModePort => ({
  getMode,
  /** For now; the account keeps its preference. A mode that this desktop can't run leaves the old one. */
  setMode: (mode) => applyMode(mode).catch(() => {}),
  /** The account's copy changes at once, and with it the running mode. */
  persistPreference: (mode) => void updateUser({ sttModel: serializeUserSttPreference(mode) }),
})
