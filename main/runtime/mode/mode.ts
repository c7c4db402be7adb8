import type { AccountData } from '../../backend/account/data'
import type { TranscriptionMode } from '../../ipc/schemas'
import type { RendererHost } from '../host/host'
import { createModeControl } from './control'
import { createModeReconciler } from './reconciler'

/** The mode that runs, and the account's preference for it. */
export function createMode({
  speech,
  accountData,
  host,
  isBackendInReach,
}: {
  speech: {
    getMode(): TranscriptionMode
    applyTranscriptionMode(mode: TranscriptionMode): Promise<void>
  }
  accountData: Pick<AccountData, 'get' | 'getCloudAccess' | 'updateUser'>
  host: Pick<RendererHost, 'setStatus' | 'notice'>
  isBackendInReach(): boolean
}) {
  const { getMode, applyTranscriptionMode: applyMode } = speech
  return {
    mode: createModeControl({ getMode, applyMode, updateUser: accountData.updateUser }),
    reconciler: createModeReconciler({
      read() {
        const { account, usage } = accountData.get()
        return { account, usageAccess: usage, ...accountData.getCloudAccess() }
      },
      getMode,
      isBackendInReach,
      applyMode,
      persist: (sttModel) => accountData.updateUser({ sttModel }),
      publish: (modeReconcile) => host.setStatus({ modeReconcile }),
      notice: host.notice,
    }),
  }
}
