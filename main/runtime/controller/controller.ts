/*
 * Wires the parts that handle a dictation take around one shared context and switches them on and
 * off together. Commands go to the recording gestures first and to the other widget commands
 * after; engine patches are merged into a local copy of the engine state and passed on to the
 * engine events. Changes ask for a render through `invalidate`, which brings the widget and the
 * published status up to date in a microtask. `activate` has to run before commands or messages
 * have an effect, and `deactivate` saves what it can of a take, disposes the parts and starts over
 * with fresh take, app and tone state.
 */
import { createListeners } from '../../../platform/listeners'
import { buildToneUsagePackageIdFromFocusedApp } from '../../../shared/tones/usage'
import type { AccountDataResource } from '../../backend/account/resources'
import type { DictationStatePatch, WidgetActionCardInput } from '../../ipc/schemas'
import { createAbout } from '../analytics/about'
import { createFeedback } from '../feedback/feedback'
import { createFocusedAppTracker } from '../focused-app/tracker'
import type { DictationControllerDeps, WidgetCommand } from '../ports'
import { createTranscriptProcessor } from '../processing/processor'
import { createRestyle } from '../restyle/restyle'
import { createToneState } from '../styles/tone-state'
import { TRANSCRIPTION_TIMEOUT_TOAST } from '../texts/texts'
import { createWidgetCommands } from '../widget/commands'
import { createWidgetPresenter } from '../widget/presenter'
import type { DictationControllerContext } from './context'
import { createCreditsCare } from './credits-care'
import { createDelivery } from './delivery'
import { createEngineEvents } from './engine-events'
import { createRecordingGestures, resolveRecordingTrigger } from './gestures'
import { createInsertionReport } from './insertion'
import { createJobs, type JobKind } from './jobs'
import { createReminder } from './reminder'
import { createTakeStart } from './start'
import { createTakeStop } from './stop'
import { createTakeState, isLive, isSpoken } from './take'
import { createEndings } from './tell-endings'
import { createWaitingTexts } from './waiting-texts'

interface ControllerStatus {
  /** A take is live or being processed. */
  sessionActive: boolean
  /** A take is between its stop and its text. */
  takeProcessing: boolean
}

/**
 * Gives a kind of error, not its message: a `TypeError` is logged as "TypeError", a thrown string
 * as "string".
 */
const describeError = (error: unknown) => (error instanceof Error ? error.constructor.name : typeof error)

export type DictationController = ReturnType<typeof createDictationController>

/** The one owner of takes: turns gestures into recordings and recordings into text in the app in front. */
export function createDictationController(deps: DictationControllerDeps) {
  const { accountData, analytics, clock, credits, engine, log, mode, system, widget } = deps
  let active = false
  /** Raised at each change of `active`: what was queued before does nothing after. */
  let activation = 0
  // Not reset by `deactivate`, so 'widget_opened' is captured once per controller, however often
  // it is activated again.
  let widgetOpenedCaptured = false
  let renderQueued = false
  let hotkeyLabel = ''
  let ratingSeed = ''
  let engineState = engine.getState()
  let status: ControllerStatus = { sessionActive: false, takeProcessing: false }
  let subscriptions: (() => void)[] = []
  const statusChanged = createListeners<[ControllerStatus]>()

  // These three are replaced on deactivation. Code that outlives an activation must read them
  // through `ctx` or a function; a reference kept from before would point at the old state.
  let s = createTakeState()
  let focusedApp = createTracker()
  let tones = createTones()

  function createTracker() {
    return createFocusedAppTracker({
      system,
      clock,
      // `ctx` is declared further down, so it may be read only when the callback runs, not while
      // the tracker is being created. Reading it late also reaches the current `tones` after a
      // replacement.
      onFocused: (app) => ctx.tones.setOrderingPackageId(buildToneUsagePackageIdFromFocusedApp(app)),
    })
  }
  function createTones() {
    return createToneState({ deps, userUid, focusedApp: () => focusedApp.cached(), invalidate })
  }
  function userUid(): string | null {
    // A missing account and a blank uid both give null, so callers have one signed-out case to
    // test.
    return accountData.get().account?.userUid.trim() || null
  }

  // Runs the task after the current call stack, and only within the same activation. A task queued
  // in activation 1 is dropped if the controller was deactivated and activated again meanwhile,
  // since the counter is then 3.
  function defer(task: () => void): void {
    const queuedIn = activation
    queueMicrotask(() => {
      if (active && activation === queuedIn) task()
    })
  }

  // Any number of calls in one synchronous run lead to a single render.
  function invalidate(): void {
    if (!active || renderQueued) return
    renderQueued = true
    queueMicrotask(() => {
      // Cleared before rendering, so that a change made during the render can queue another one
      // instead of being swallowed.
      renderQueued = false
      if (active) render()
    })
  }

  // For work nobody awaits: a rejection ends in the log under `source` rather than as an unhandled
  // one.
  function run(source: string, task: Promise<unknown>): void {
    task.catch((error) =>
      log('error', '[widget] runtime task failed', { source, error: describeError(error) }),
    )
  }

  const jobs = createJobs({ clock, onChange: invalidate, onOverdue })

  const presenter = createWidgetPresenter({
    send: (message) => {
      if (active) widget.send(message)
    },
    clock,
    invalidate,
    // Built from current values at each call, so a change shows only after something calls
    // `invalidate`.
    getView: () => ({
      engine: engineState,
      recordingStartPending: s.awaited !== null,
      // While a take is spoken, the work on earlier ones is not shown.
      isProcessing: jobs.isRunning() && !isSpoken(engineState.status),
      isPolishing: jobs.isPolishing(),
      suppressed: jobs.isHidden() && !isLive(engineState.status),
      nativeTrigger: s.take?.nativeTrigger ?? null,
      hotkeyLabel,
      usage: accountData.get().usage,
      toneOptions: tones.options(),
      toneId: tones.toneId(),
      defaultToneId: tones.defaultToneId(),
      isLocked: system.isLocked(),
    }),
  })
  const waitingTexts = createWaitingTexts({ clock, system, presenter, run })

  const ctx: DictationControllerContext = {
    deps,
    // Getters, because the variables behind them are reassigned; plain properties would freeze the
    // first values for all parts built from `ctx`.
    get s() {
      return s
    },
    get focusedApp() {
      return focusedApp
    },
    get tones() {
      return tones
    },
    presenter,
    jobs,
    waitingTexts,
    about: createAbout({ s: () => s, focusedApp: () => focusedApp, tones: () => tones, jobs, system }),
    engineState: () => engineState,
    // A live take keeps the mode it has, even if the setting changes while it runs. Without a live
    // take, or without a mode on it, the current setting counts.
    transcriptionMode: () => (isLive(engineState.status) && s.take?.mode) || mode.getMode(),
    userUid,
    invalidate,
    run,
  }

  const creditsCare = createCreditsCare(ctx)
  const reminder = createReminder(ctx)
  const report = createInsertionReport(ctx)
  const processor = createTranscriptProcessor(ctx, creditsCare)
  const restyle = createRestyle(ctx, { processor, report, creditsCare })
  const feedback = createFeedback(ctx)
  const commands = createWidgetCommands(ctx, {
    processor,
    restyle,
    feedback,
    report,
    creditsCare,
    isSessionActive,
  })
  const delivery = createDelivery(ctx, report)
  const endings = createEndings(ctx)
  const start = createTakeStart(ctx, creditsCare)
  const stop = createTakeStop(ctx, { processor, delivery, creditsCare, endings })
  const gestures = createRecordingGestures(ctx, { start, stop })
  const engineEvents = createEngineEvents(ctx, { creditsCare, endings, stop: stop.stopAndPaste, defer })

  function isSessionActive(): boolean {
    return active && (isLive(engineState.status) || jobs.isRunning())
  }

  function syncStatus(): void {
    const next = { sessionActive: isSessionActive(), takeProcessing: active && jobs.isStopping() }
    // Subscribers hear only of real changes, and `getStatus` returns the same object until one of
    // the two flags differs.
    if (next.sessionActive === status.sessionActive && next.takeProcessing === status.takeProcessing) return
    status = next
    statusChanged.emit(next)
  }

  function render(): void {
    presenter.flush()
    waitingTexts.watch()
    reminder.watch()
    creditsCare.watch()
    syncStatus()
  }

  function onOverdue(kind: JobKind): void {
    log('warn', '[widget] processing watchdog fired: forcing widget back to idle', { kind })
    analytics.captureException(new Error('widget_processing_watchdog_timeout'), {
      source: 'widget.processing_watchdog',
    })
    endings.end(() => presenter.showToast(TRANSCRIPTION_TIMEOUT_TOAST))
  }

  function onEnginePatch(patch: DictationStatePatch): void {
    // Taken before the merge, so the engine events can tell which status the patch moved away
    // from.
    const previous = engineState.status
    engineState = { ...engineState, ...patch }
    engineEvents.onPatch(patch, previous)
  }

  function seedRatingPrompts(): void {
    const actions = accountData.get().account?.ratingPromptActions ?? {}
    const seed = JSON.stringify(actions)
    // Account data changes for many reasons; the actions are sent again only when their JSON
    // differs. After a sign-out the seed becomes "{}", so signing in with recorded actions sends
    // them once more.
    if (seed === ratingSeed) return
    ratingSeed = seed
    for (const [prompt, date] of Object.entries(actions)) {
      ctx.run('seed-rating-prompt', widget.seedRatingPromptAction(prompt, date))
    }
  }

  function applyAccountData(changed: readonly AccountDataResource[], force = false): void {
    seedRatingPrompts()
    tones.applyAccountData(accountData.get(), force)
    if (changed.includes('usage')) creditsCare.usageChanged()
    invalidate()
  }

  function adoptHotkeyLabel(label: string): void {
    if (!label) return
    hotkeyLabel = label
    invalidate()
  }

  /** Never throws; does nothing while inactive. */
  function handleCommand(command: WidgetCommand): void {
    if (!active) return
    try {
      const trigger = resolveRecordingTrigger(command.source)
      // Gestures have the first say; a command they do not take goes on to the general ones with
      // the same trigger.
      if (!gestures.handle(command, trigger)) commands.handle(command, trigger)
    } catch (error) {
      log('error', '[widget] command failed', { action: command.action, error: describeError(error) })
    }
  }

  /** Locking the screen ends the take that is spoken: what is said in the room after that is not meant for it. */
  function onLockChange(isLocked: boolean): void {
    if (isLocked) handleCommand({ action: 'stop-recording' })
    else endings.unlocked()
    invalidate()
  }

  function activate(): void {
    if (active) return
    // Set before the steps below, since `invalidate` and the widget's `send` do nothing while this
    // is false.
    active = true
    activation++
    // A take that began without the controller is cancelled: nothing else would end it.
    if (isLive(engine.getState().status)) engine.cancel().catch(() => {})
    // Read after the cancel was issued and just before subscribing, so the patches that follow are
    // merged into a current state.
    engineState = engine.getState()
    subscriptions = [
      engine.subscribe(onEnginePatch),
      accountData.subscribe((_, changed) => applyAccountData(changed)),
      credits.subscribe(invalidate),
      system.onPrimaryHotkeyLabelChange(adoptHotkeyLabel),
      system.onLockChange(onLockChange),
      system.onTextPasted(waitingTexts.pasted),
    ]
    // No resource is named as changed, so this first pass loads tones and rating prompts without
    // reporting a usage change.
    applyAccountData([], true)
    if (!widgetOpenedCaptured) analytics.capture('widget_opened')
    widgetOpenedCaptured = true
    // The label may arrive late. If activation 1 asked and the controller was since deactivated,
    // the counter is 2 and the answer is ignored.
    const activatedIn = activation
    system.getPrimaryHotkeyLabel().then(
      (label) => activation === activatedIn && adoptHotkeyLabel(label),
      () => {},
    )
    void focusedApp.refresh()
    accountData.revalidateIfStale()
    invalidate()
  }

  function deactivate(): void {
    if (!active) return
    // The jobs are stopped first: each keeps the recording of its take, which the engine forgets afterwards.
    jobs.takeAllAway()
    // Needs the take still in `s`, so it comes before the engine is cancelled and the state
    // replaced. Without a signed-in user nothing is kept.
    if (userUid()) stop.keepUnfinishedTake()
    s.take?.recording.release()
    // Unsubscribed before the cancel below, so the patches it causes no longer reach
    // `onEnginePatch`.
    for (const unsubscribe of subscriptions) unsubscribe()
    subscriptions = []
    if (isLive(engine.getState().status)) engine.cancel().catch(() => {})
    engineEvents.dispose()
    endings.dispose()
    reminder.dispose()
    creditsCare.dispose()
    feedback.dispose()
    focusedApp.dispose()
    waitingTexts.dispose()
    presenter.dispose()
    // Lowered only after the parts are disposed: anything the presenter sends while closing still
    // passes its `active` check.
    active = false
    activation++
    hotkeyLabel = ''
    ratingSeed = ''
    s = createTakeState()
    focusedApp = createTracker()
    tones = createTones()
    engineState = engine.getState()
    // Called directly because `invalidate` is idle by now; subscribers learn that both flags are
    // false, if either was true.
    syncStatus()
  }

  return {
    activate,
    deactivate,
    isActive: () => active,

    keepUnfinishedTake: stop.keepUnfinishedTake,

    handleCommand,

    showToast(message: string): void {
      if (active) presenter.showToast(message)
    },
    showActionCard({ title, subtitle, actionId, dismissAfterMs }: WidgetActionCardInput): void {
      const card = { footerText: subtitle, undoActionId: actionId, dismissAfterMs }
      if (active) presenter.inTurn(() => presenter.showDialog(title, card))
    },
    /** To be called when the widget program was started anew: it knows nothing yet. */
    resyncWidget(): void {
      if (active) presenter.resync()
    },

    getStatus: () => status,
    subscribeStatus: statusChanged.add,
  }
}
