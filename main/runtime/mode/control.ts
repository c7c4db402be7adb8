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
  /** Changes the mode, but not the account's preference. One that this desktop can't run leaves the old one. */
  setMode: (mode) => applyMode(mode).catch(() => {}),
  /** Changes the account's preference, whose copy here counts at once, and with it the mode. */
  persistPreference: (mode) => void updateUser({ sttModel: serializeUserSttPreference(mode) }),
})
