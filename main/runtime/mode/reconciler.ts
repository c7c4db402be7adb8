import type { CloudSttAccess } from '../../../shared/account/access'
import type { RuntimeAccount } from '../../backend/account/runtime-account'
import type { UsageAccess } from '../../backend/account/snapshot'
import type { DictationRuntimeStatus, TranscriptionMode } from '../../ipc/schemas'
import { resolveModeReconcile } from './reconcile'

interface ModeReconcilerDeps {
  read(): Pick<CloudSttAccess, 'normalizedPlan' | 'totalWordsRemaining'> & {
    account: RuntimeAccount | null
    usageAccess: UsageAccess
  }
  getMode(): TranscriptionMode
  applyMode(mode: TranscriptionMode): Promise<void>
  persist(sttModel: string): Promise<{ ok: boolean }>
  publish(state: DictationRuntimeStatus['modeReconcile']): void
  /** Shown in the main window. */
  notice(message: string): void
}

/**
 * Brings the running mode and the account's preference together. A run decides once for each state of the account:
 * the key names what the decision depends on.
 */
export function createModeReconciler(deps: ModeReconcilerDeps) {
  let lastAppliedKey: string | null = null
  let persistingKey: string | null = null
  let failedPersistKey: string | null = null
  /** A run that is no longer the latest still applies its mode, but stores and says nothing. */
  let generation = 0

  async function persist(key: string, sttModel: string): Promise<void> {
    persistingKey = key
    try {
      if (!(await deps.persist(sttModel)).ok) failedPersistKey = key
    } finally {
      persistingKey = null
    }
  }

  async function run(): Promise<void> {
    const { account, usageAccess, normalizedPlan, totalWordsRemaining } = deps.read()
    if (!account) {
      lastAppliedKey = null
      failedPersistKey = null
      generation++
      deps.publish({ settled: true, mode: null })
      return
    }
    const { userUid, sttModel, hasOnboarded } = account
    const { canUseCloud } = usageAccess
    const key = JSON.stringify([
      userUid,
      sttModel,
      hasOnboarded,
      normalizedPlan,
      totalWordsRemaining,
      canUseCloud,
    ])
    if (key === lastAppliedKey) return
    lastAppliedKey = key
    if (key === persistingKey || key === failedPersistKey) return
    if (persistingKey === null) failedPersistKey = null

    const own = ++generation
    try {
      const currentMode = deps.getMode()
      const decision = resolveModeReconcile({
        sttModel,
        hasOnboarded,
        usageAccess,
        currentMode,
      })
      if (!decision) {
        lastAppliedKey = null
        return
      }
      deps.publish({ settled: true, mode: decision.nextMode })
      if (currentMode !== decision.nextMode) await deps.applyMode(decision.nextMode)
      if (generation !== own) return
      if (decision.notice) deps.notice(decision.notice)
      if (decision.persist) await persist(key, decision.persist)
    } catch {
      // A later run has published its own decision.
      if (generation !== own) return
      lastAppliedKey = null
      deps.publish({ settled: true, mode: null })
    }
  }

  return {
    run,
    /** The user chose a mode in a window: the next change of the account decides anew. */
    forgetApplied(): void {
      lastAppliedKey = null
      failedPersistKey = null
    },
  }
}
