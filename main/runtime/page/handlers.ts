import {
  DICTATION_CHANNELS as engineChannels,
  DICTATION_RUNTIME_CHANNELS as runtimeChannels,
} from '../../ipc/channels'
import type { Handle } from '../../ipc/registry'
import type {
  AccountDataResource,
  CreditDeductionInput,
  DictationStartOptions,
  DictationStatePatch,
  DictationStopResult,
  WidgetActionCardInput,
} from '../../ipc/schemas'
import type { EnginePort } from '../ports'
import type { RuntimeSettings } from '../settings/settings'
import type { MainPage } from './page'

/** The part of the runtime that the main window reaches. */
interface WindowRuntime {
  controller: { showToast(message: string): void; showActionCard(card: WidgetActionCardInput): void }
  page: MainPage
  accountData: {
    refresh(resources: AccountDataResource[]): Promise<unknown>
    revalidateIfStale(freshForMs: number): void
  }
  credits: { applyDeductionByWordCount(charge: CreditDeductionInput): void }
  settings: RuntimeSettings
  setOnboardingHold(hold: boolean): Promise<void>
}

const JUST_READ_MS = 10_000

export function registerDictationRuntimeHandlers(handle: Handle, getRuntime: () => WindowRuntime): void {
  handle(runtimeChannels.HOST_READY, () => {
    const { accountData, page } = getRuntime()
    // The window reads the account anew as it opens, and so does the runtime: both are to show the same. What was read
    // just before, at the start that also opens the window, needs no second look.
    accountData.revalidateIfStale(JUST_READ_MS)
    return page.onReady()
  })
  handle(runtimeChannels.HOST_GONE, () => getRuntime().page.onGone())
  handle(runtimeChannels.SET_ONBOARDING_HOLD, (hold) => getRuntime().setOnboardingHold(hold))
  handle(runtimeChannels.SET_TOUR_STATE, (tour) => getRuntime().page.setTourState(tour))
  handle(runtimeChannels.SHOW_WIDGET_TOAST, ({ message }) => getRuntime().controller.showToast(message))
  handle(runtimeChannels.SHOW_WIDGET_ACTION_CARD, (card) => getRuntime().controller.showActionCard(card))
  handle(runtimeChannels.NOTIFY_DATA_CHANGED, ({ resources }) => {
    getRuntime()
      .accountData.refresh(resources)
      .catch(() => {})
  })
  handle(runtimeChannels.APPLY_CREDIT_DEDUCTION, (charge) =>
    getRuntime().credits.applyDeductionByWordCount(charge),
  )
  handle(runtimeChannels.SET_PREFERRED_AUDIO_INPUT, ({ label }) =>
    getRuntime().settings.setPreferredAudioInputLabel(label),
  )
  handle(runtimeChannels.MIGRATE_CREDITS_NUDGE_LATCHES, (latches) =>
    getRuntime().settings.migrateCreditsNudgeLatches(latches),
  )
  // Development builds of the window offer it; the cards come from the balance alone.
  handle(runtimeChannels.DEV_SHOW_CREDITS_CARD, () => {})
}

interface WindowEngine extends Pick<EnginePort, 'subscribe' | 'prepare' | 'cancel' | 'reset'> {
  start(options?: DictationStartOptions): Promise<void>
  stop(): Promise<DictationStopResult>
  getCapturedAudio(): DictationStopResult['audio']
  releaseCapturedAudio(): void
}

/** The main window's own takes. Windows hear of the engine's state from the first call on. */
export function registerDictationHandlers(
  handle: Handle,
  deps: { engine: WindowEngine; broadcastState(patch: DictationStatePatch): void },
): void {
  let subscribed = false
  function engine(): WindowEngine {
    if (!subscribed) deps.engine.subscribe(deps.broadcastState)
    subscribed = true
    return deps.engine
  }

  handle(engineChannels.START, (options) => engine().start(options))
  handle(engineChannels.STOP, () => engine().stop())
  handle(engineChannels.CANCEL, () => engine().cancel())
  handle(engineChannels.RESET, () => engine().reset())
  handle(engineChannels.PREPARE, (options) => engine().prepare(options?.userUid ?? null))
  handle(engineChannels.GET_CAPTURED_AUDIO, () => ({ audio: engine().getCapturedAudio() }))
  handle(engineChannels.RELEASE_CAPTURED_AUDIO, () => engine().releaseCapturedAudio())
}
