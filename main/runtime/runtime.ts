import { join } from 'node:path'
import type { AppWindow, Platform } from '../../platform'
import type { HttpFetch } from '../../platform/http'
import type { BackendPort } from '../../shared/backend/request'
import type { Settings } from '../../shared/build-settings'
import { createRuntimeClock } from '../../shared/clock'
import type { RuntimeLog } from '../../shared/log'
import { resourcesForQueryKeys } from '../backend/account/resources'
import { type RuntimeAccount, toRuntimeAccount } from '../backend/account/runtime-account'
import type { WidgetLink } from '../desktop/widget/link'
import { isRatingPromptId } from '../desktop/widget/rating-prompts'
import type { WidgetCommand } from '../ipc/notifications'
import type { TranscriptionMode } from '../ipc/schemas'
import { createRescueStore, type Persistence } from '../persistence'
import type { MainWindow } from '../shell/window/main-window'
import { createAccount, type RuntimeSession } from './account'
import { createActivation } from './activation'
import { createRuntimeAnalytics } from './analytics/analytics'
import { captureConfigOf, createPosthogCapture } from './analytics/capture'
import { createAudioAnalyticsUploader } from './audio-analytics/uploader'
import { createDictationController } from './controller/controller'
import { createRuntimeDb } from './history/runtime-db'
import { createMode } from './mode/mode'
import { createMainPage } from './page/page'
import type { EnginePort, SystemIntegration } from './ports'
import { toControllerRescueStore } from './rescue-port'
import { createRuntimeSettings } from './settings/settings'

interface DictationRuntimeDeps {
  platform: Pick<Platform, 'app' | 'encryption' | 'power'>
  /** The user-data folder. */
  folder: string
  settings: Settings
  persistence: Persistence
  backend: BackendPort
  session: RuntimeSession
  mainWindow: Pick<
    MainWindow,
    'get' | 'isVisible' | 'send' | 'showAndFocusMainWindow' | 'ensureMainWindowForInactiveRuntime'
  >
  /** Each reaches every open window. */
  broadcast: { historyChanged(): void; queryInvalidation(queryKeys: unknown[][]): void }
  widget: Pick<WidgetLink, 'state' | 'ratingPrompts'>
  system: SystemIntegration
  speech: {
    engine: EnginePort
    getMode(): TranscriptionMode
    applyTranscriptionMode(mode: TranscriptionMode): Promise<void>
    /** Keeps a key for the speech service at hand, for whoever is signed in. */
    createPrewarm(getUserUid: () => string | null): { start(): void; stop(): void; refresh(): void }
  }
  fetch: HttpFetch
  log: RuntimeLog
}

export type DictationRuntime = ReturnType<typeof createDictationRuntime>

/**
 * Everything that takes need, each part made once and wired to the others. It begins to work when the account says
 * so.
 */
export function createDictationRuntime(deps: DictationRuntimeDeps) {
  const { platform, settings, persistence, backend, mainWindow, broadcast, speech, log } = deps
  const clock = createRuntimeClock()
  const getAccount = () => accountData.get().account
  const getUserUid = () => getAccount()?.userUid ?? null
  /** Whose session has just ended: the event that says so still goes under their name. */
  let leaving: RuntimeAccount | null = null

  const page = createMainPage({
    send: mainWindow.send,
    hasWindow: () => mainWindow.get() !== null,
    isWindowVisible: mainWindow.isVisible,
    showMainWindow: mainWindow.showAndFocusMainWindow,
    getCreditBalance: () => credits.getState(),
    now: clock.now,
    defer: (run) => void clock.setTimeout(run, 0),
  })

  const analytics = createRuntimeAnalytics({
    sendToPage: page.sendEvent,
    posthog: createPosthogCapture({
      config: captureConfigOf(settings, platform.app),
      getContext() {
        const account = getAccount() ?? leaving
        return (
          account && {
            distinctId: account.userUid,
            email: account.email,
            platform: deps.system.platform,
            appVersion: platform.app.version,
            isPreviewBuild: false,
          }
        )
      },
      fetch: deps.fetch,
      now: clock.now,
    }),
  })

  const rescue = createRescueStore({
    directory: join(deps.folder, 'rescue-recordings'),
    spareDirectory: platform.app.getSpareDataPath(),
    encryption: platform.encryption,
    clock,
    getUserUid,
    onChanged: broadcast.historyChanged,
    onInFlightChanged: (rescueInFlightUids) => page.setStatus({ rescueInFlightUids }),
    onUnreadableFiles: (count) =>
      analytics.captureException(new Error('rescue_store_unreadable_files'), { unreadable_count: count }),
  })

  function wipeUserData(): void {
    audioAnalytics.clear()
    deps.system
      .withdrawText()
      .catch((error) => log('error', 'failed to clear the clipboard', { message: String(error) }))
    try {
      rescue.clear()
    } catch (error) {
      log('error', 'failed to clear rescue recordings', { message: String(error) })
    }
  }

  const { accountData, credits } = createAccount({
    session: deps.session,
    backend,
    platform: deps.system.platform,
    analytics,
    broadcastInvalidation: broadcast.queryInvalidation,
    onUserCleared: wipeUserData,
    clock,
    log,
  })
  credits.subscribe(page.pushCreditBalance)
  const { mode, reconciler, setByWindow } = createMode({
    speech,
    accountData,
    page,
    choose: deps.session.choose,
  })

  const runtimeSettings = createRuntimeSettings(persistence.settings)
  const audioAnalytics = createAudioAnalyticsUploader({
    backend,
    getConsentingUser: () => (getAccount()?.saveAudio ? getUserUid() : null),
    fetch: deps.fetch,
    allowed: { uploadHostSuffix: settings.audioUploadHostSuffix, contentHosts: settings.audioContentHosts },
    clock,
    log,
  })
  const prewarm = speech.createPrewarm(getUserUid)
  const { state, ratingPrompts } = deps.widget

  const controller = createDictationController({
    engine: speech.engine,
    widget: {
      send: state.report,
      showFeedbackBanner: ratingPrompts.checkAndMaybeShowFeedbackBanner,
      checkAndMaybeShowRatingPrompt: ratingPrompts.checkAndMaybeShowRatingPrompt,
      async seedRatingPromptAction(prompt, isoDate) {
        if (isRatingPromptId(prompt)) await ratingPrompts.seedRatingPromptAction(prompt, isoDate)
      },
    },
    accountData,
    credits,
    mode,
    page,
    rescue: toControllerRescueStore(rescue, log),
    analytics,
    settings: runtimeSettings,
    audioAnalytics,
    system: deps.system,
    db: createRuntimeDb({
      history: persistence.history,
      toneUsage: persistence.toneUsage,
      hasRecording: rescue.has,
      clock,
      broadcastHistoryChanged: broadcast.historyChanged,
      log,
    }),
    backend,
    clock,
    log,
  })
  controller.subscribeStatus(page.setStatus)

  const activation = createActivation({
    controller,
    accountData,
    audioAnalytics,
    backend,
    mode,
    prewarm,
    publishActive: (active) => page.setStatus({ active }),
    ensureMainWindow: mainWindow.ensureMainWindowForInactiveRuntime,
    log,
  })
  accountData.subscribe((_, changed) => {
    activation.evaluate()
    if (changed.includes('account') || changed.includes('usage')) void reconciler.run()
  })
  void reconciler.run()
  platform.power.onResume(prewarm.refresh)
  platform.app.onBeforeQuit(controller.keepUnfinishedTake)
  platform.app.onBeforeQuit(rescue.writeWaiting)
  platform.app.onBeforeQuit(() => void audioAnalytics.flush())

  function pageGone(how: { windowGone?: true; newPage?: true }): void {
    page.onGone(how)
    activation.releaseOnboardingHold()
  }

  return {
    controller,
    page,
    accountData,
    credits,
    rescue,
    settings: runtimeSettings,
    analytics,
    isActive: controller.isActive,
    /** Somebody is signed in who has not finished their set-up. */
    isSetUpOpen: () => getAccount() !== null && !controller.isActive(),
    /** A take is live or on its way: not the moment to close the main window. */
    isBusy: () => controller.getStatus().sessionActive,

    /** "legacy" leaves the command to the caller, who gives it to the main window. */
    dispatchWidgetCommand(command: WidgetCommand): 'controller' | 'legacy' {
      if (!controller.isActive()) return 'legacy'
      // First, since it may be refused at once: the tour must not hear of that before.
      mainWindow.send('widget-hotkey', command)
      controller.handleCommand(command)
      return 'controller'
    },

    /** Follows the page of a new main window. */
    attachWindow(window: AppWindow): void {
      window.page.onNavigated(() => pageGone({ newPage: true }))
      window.page.onGone(() => pageGone({ windowGone: true }))
      window.onClosed(() => pageGone({ windowGone: true }))
    },
    setOnboardingHold: activation.setOnboardingHold,

    /** To be called when the stored session is good. What is known of its account already is not asked for again. */
    sessionValid: accountData.revalidateIfStale,
    accountLoaded: () => accountData.refresh(['account']),
    /** Ends a session that nobody asked to end: what is being said is kept, and everything that was said before. */
    sessionEnded(user: unknown): Promise<void> {
      leaving = toRuntimeAccount(user)
      analytics.capture('auth_signed_out', { reason: 'session_invalidated' })
      leaving = null
      controller.keepUnfinishedTake()
      return accountData.refresh(['account'])
    },
    /** Removes all that the user left on this machine, and at once: the window's clearing may be cut short. */
    signedOut(): void {
      accountData.clear()
      try {
        persistence.database.resetAppDatabase()
      } catch (error) {
        log('error', 'failed to clear the history', { message: String(error) })
      }
    },
    /** A window has changed what these queries show. */
    queriesInvalidated(queryKeys: unknown[]): void {
      const resources = resourcesForQueryKeys(queryKeys)
      if (resources.length > 0) void accountData.refresh(resources)
    },
    modeChanged: activation.syncPrewarm,
    modeSetByWindow: setByWindow,
    /** To be called when the widget program was started anew: it knows nothing yet. */
    widgetSpawned: controller.resyncWidget,
  }
}
