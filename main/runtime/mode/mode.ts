import { serializeUserSttPreference } from '../../../shared/account/access'
import type { AccountData } from '../../backend/account/data'
import type { TranscriptionMode } from '../../ipc/schemas'
import type { MainPage } from '../page/page'
import { createModeControl } from './control'
import { createModeReconciler } from './reconciler'

/** The mode that runs, and the account's preference for it. */
export function createMode({
  speech,
  accountData,
  page,
  choose,
}: {
  speech: {
    getMode(): TranscriptionMode
    applyTranscriptionMode(mode: TranscriptionMode): Promise<void>
  }
  accountData: Pick<AccountData, 'adopt' | 'get' | 'getCloudAccess' | 'updateUser'>
  page: Pick<MainPage, 'setStatus' | 'notice'>
  /** Keeps what the user has chosen until their account has it. */
  choose(fields: Record<string, unknown>): void
}) {
  const { getMode, applyTranscriptionMode: applyMode } = speech
  const reconciler = createModeReconciler({
    read() {
      const { account, usage } = accountData.get()
      return { account, usageAccess: usage, ...accountData.getCloudAccess() }
    },
    getMode,
    applyMode,
    persist: (sttModel) => accountData.updateUser({ sttModel }),
    publish: (modeReconcile) => page.setStatus({ modeReconcile }),
    notice: page.notice,
  })
  return {
    mode: createModeControl({
      getMode,
      applyMode,
      updateUser(patch) {
        // Pro may be preferred already while Basic runs.
        reconciler.forgetApplied()
        return accountData.updateUser(patch)
      },
    }),
    reconciler,
    /**
     * A choice made in the window reaches the account a little later: until then its old preference is outdated. After
     * a reset that preference holds again.
     */
    setByWindow({ isReset }: { isReset: boolean }): void {
      reconciler.forgetApplied()
      // Before the end of their set-up everybody runs in Pro, whatever they will prefer.
      if (isReset || !accountData.get().account?.hasOnboarded) return
      const chosen = { sttModel: serializeUserSttPreference(getMode()) }
      choose(chosen)
      accountData.adopt(chosen)
    },
  }
}
