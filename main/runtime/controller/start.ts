import { raceTimeout, steadyNow } from '../../../shared/clock'
import { billingMode } from '../../../shared/credits/balance'
import type { SelectionCaptureResult } from '../../ipc/schemas'
import { resolveSessionCreditBudgetMs } from '../credits/tiers'
import { MIC_ACCESS_OFF_TOAST } from '../texts/texts'
import type { DictationControllerContext } from './context'
import type { CreditsCare } from './credits-care'
import { showInternetRequired } from './notices'
import { createRecording } from './recording'
import { tellTour } from './stopped-take'
import { type AwaitedTake, isSpoken, type Take } from './take'

/** How long a take may wait for the backend's answer, while its key is held without a sign. */
const ANSWER_WITHIN_MS = 500

type Wish = Pick<Take, 'trigger'> & Partial<Pick<Take, 'nativeTrigger' | 'blocksPaste'>>

export function createTakeStart(ctx: DictationControllerContext, creditsCare: CreditsCare) {
  const { accountData, analytics, clock, credits, engine, log, mode, rescue, settings, system } = ctx.deps

  /** Whether no take may begin now. The user is told why. */
  function isRefused(): boolean {
    const wanted = mode.getMode()
    if (billingMode(wanted) === 'pro' && !system.isOnline()) {
      showInternetRequired(ctx.presenter)
      return true
    }
    if (creditsCare.isOutOfCreditsForMode(wanted)) return true
    if (system.getMicrophonePermission() === 'denied') {
      ctx.presenter.showToast(MIC_ACCESS_OFF_TOAST)
      return true
    }
    return false
  }

  /** Waits for what a take needs first, and tells whether the key was let go of, or taken back, in the meantime. */
  async function waitFor(condition: Promise<unknown>): Promise<AwaitedTake> {
    const own = { isOver: false, isLetGo: false }
    ctx.s.awaited = own
    ctx.invalidate()
    await condition.catch(() => {})
    if (ctx.s.awaited === own) ctx.s.awaited = null
    else own.isOver = true
    return own
  }

  /**
   * Reads the credits again before a take is refused: talk time may just have been bought elsewhere. Any answer also tells of a
   * network that the system doesn't know.
   */
  const askBackend = (): Promise<void> =>
    raceTimeout(clock, accountData.refresh(['usage']), ANSWER_WITHIN_MS, undefined)

  /** Hears first of all. What is selected and what stands around it are read beside the take. */
  function begin({ trigger, nativeTrigger = null, blocksPaste = false }: Wish): Take {
    const takeMode = mode.getMode()
    const spoken = engine.begin({
      deviceLabel: settings.getPreferredAudioInputLabel(),
      userUid: ctx.userUid(),
    })
    const selectionCopy: Promise<SelectionCaptureResult | null> = system.copySelection().catch(() => null)
    return {
      trigger,
      nativeTrigger,
      blocksPaste,
      mode: takeMode,
      startedAt: steadyNow(),
      budgetMs: resolveSessionCreditBudgetMs(takeMode, credits.getState()),
      spoken,
      recording: createRecording(rescue, spoken, takeMode),
      selectionCopy,
      selectedIn: system.notePlace(),
      screenContext: selectionCopy.then(() => system.captureScreenContext()).catch(() => ''),
      isReleased: false,
      drop() {},
    }
  }

  function announce({ trigger }: Take): void {
    analytics.capture('dictation_started', {
      trigger,
      ...ctx.about.app(),
      ...ctx.about.start(),
      ...ctx.about.style(ctx.tones.defaultToneId()),
    })
    accountData.revalidateIfStale()
  }

  /** Begins a take, also while the words of earlier ones are still on their way, or tells the user why not. */
  async function startRecording(wish: Wish): Promise<Take | undefined> {
    if (system.isLocked()) {
      log('warn', '[widget] start ignored: the screen is locked', { trigger: wish.trigger })
      return
    }
    if (isSpoken(ctx.engineState().status) || ctx.s.awaited) {
      log('warn', '[widget] start ignored: somebody speaks already', { trigger: wish.trigger })
      return
    }
    const wanted = mode.getMode()
    const isInDoubt = system.isOnline() ? !creditsCare.canPayFor(wanted) : billingMode(wanted) === 'pro'
    const wait = isInDoubt ? await waitFor(askBackend()) : null
    if (wait?.isOver && !wait.isLetGo) return
    if (isRefused()) {
      tellTour(ctx)
      return
    }
    if (wait?.isOver) return
    const isAsked = system.getMicrophonePermission() === 'not-determined'
    if (isAsked && (await waitFor(system.requestMicrophonePermissionIfNeeded())).isOver) return
    ctx.jobs.yieldToTake()
    ctx.presenter.clearOverlay()
    ctx.tones.showDefault()
    ctx.s.lastSttError = null
    const take = begin(wish)
    ctx.s.take = take
    announce(take)
    ctx.invalidate()
    return take
  }

  return {
    startRecording,
    /** Called when the key is up, or taken back, before the microphone could be opened. */
    forgetAwaited({ isLetGo = false } = {}): void {
      if (ctx.s.awaited) Object.assign(ctx.s.awaited, { isOver: true, isLetGo })
      ctx.s.awaited = null
      ctx.invalidate()
    },
  }
}
