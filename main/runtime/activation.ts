import type { BackendPort } from '../../shared/backend/request'
import type { RuntimeLog } from '../../shared/log'
import type { RuntimeAccount } from '../backend/account/runtime-account'
import type { DictationController } from './controller/controller'
import type { AccountDataPort, ModePort } from './ports'

/** Until then the main window shows sign-in or onboarding, and takes the widget's commands itself. */
const shouldRuntimeBeActive = (account: RuntimeAccount | null, onboardingHold: boolean): boolean =>
  account?.hasOnboarded === true && !onboardingHold

interface ActivationDeps {
  controller: Pick<DictationController, 'activate' | 'deactivate' | 'isActive'>
  accountData: Pick<AccountDataPort, 'get' | 'refresh'>
  audioAnalytics: { start(): void; stop(): void }
  backend: Pick<BackendPort, 'baseUrl'>
  mode: Pick<ModePort, 'getMode'>
  /** Keeps a key for the speech service at hand. Starting twice is starting once. */
  prewarm: { start(): void; stop(): void }
  publishActive(active: boolean): void
  /** While the controller is inactive a page has to take the widget's commands. */
  ensureMainWindow(): void
  log: RuntimeLog
}

/** Decides when the controller works, and what works along with it. */
export function createActivation(deps: ActivationDeps) {
  const { controller, accountData, audioAnalytics, prewarm } = deps
  let onboardingHold = false
  let prewarmedFor: string | null = null

  function syncPrewarm(): void {
    const user = accountData.get().account?.userUid ?? null
    const wanted = controller.isActive() && deps.backend.baseUrl !== null && deps.mode.getMode() === 'soniox'
    if (!wanted || user !== prewarmedFor) prewarm.stop()
    prewarmedFor = user
    if (wanted) prewarm.start()
  }

  function follow(active: boolean): void {
    if (active === controller.isActive()) return
    if (active) {
      controller.activate()
      audioAnalytics.start()
    } else {
      controller.deactivate()
      audioAnalytics.stop()
      deps.ensureMainWindow()
    }
  }

  function evaluate(): void {
    try {
      follow(shouldRuntimeBeActive(accountData.get().account, onboardingHold))
    } catch (error) {
      deps.log('error', 'activation change failed', { message: String(error) })
    }
    deps.publishActive(controller.isActive())
    syncPrewarm()
  }

  return {
    /** To be called after each change of the account. */
    evaluate,
    /** To be called after each change of the mode. */
    syncPrewarm,
    /** The main window holds the runtime back while it shows onboarding. */
    async setOnboardingHold(hold: boolean): Promise<void> {
      if (hold === onboardingHold) return
      onboardingHold = hold
      // What onboarding has just written decides whether the controller may start.
      if (!hold) await accountData.refresh(['account'])
      evaluate()
    },
    /** To be called when the page that held the runtime back has gone. */
    releaseOnboardingHold(): void {
      if (!onboardingHold) return
      onboardingHold = false
      evaluate()
    },
  }
}
