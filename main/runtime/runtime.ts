import { join } from 'node:path'
import type { AppWindow, Platform } from '../../platform'
import { fetchUsage } from '../../shared/account/usage'
import type { ApiFetch, BackendPort } from '../../shared/backend/request'
import type { Settings } from '../../shared/build-settings'
import { createRuntimeClock } from '../../shared/clock'
import type { RuntimeLog } from '../../shared/log'
import { fetchToneList, fetchTonesWithApps } from '../../shared/tones/catalogue'
import { createAccountData, resourcesForQueryKeys } from '../backend/account/data'
import { type RuntimeAccount, toRuntimeAccount } from '../backend/account/runtime-account'
import type { AuthClient } from '../backend/auth/client'
import type { SessionCheckOperations } from '../backend/auth/session-check'
import { createCreditBalanceStore } from '../backend/credits/store'
import type { WidgetBridge } from '../desktop/widget/bridge'
import { isRatingPromptId } from '../desktop/widget/rating-prompts'
import type { WidgetCommand } from '../ipc/notifications'
import type { TranscriptionMode } from '../ipc/schemas'
import { createRescueStore, type Persistence } from '../persistence'
import type { MainWindow } from '../shell/window/main-window'
import { createActivation } from './activation'
import { createRuntimeAnalytics } from './analytics/analytics'
import { createPosthogCapture } from './analytics/capture'
import { createAudioAnalyticsUploader } from './audio-analytics/uploader'
import { createDictationController } from './controller/controller'
import { createRuntimeDb } from './history/runtime-db'
import { createRendererHost } from './host/host'
import { createModeControl } from './mode/control'
import { createModeReconciler } from './mode/reconciler'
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
  session: Pick<SessionCheckOperations, 'fetchSessionUser'> & Pick<AuthClient, 'updateUser'>
  mainWindow: Pick<
    MainWindow,
    'get' | 'send' | 'showAndFocusMainWindow' | 'ensureMainWindowForInactiveRuntime'
  >
  /** Each reaches every open window. */
  broadcast: { historyChanged(): void; queryInvalidation(queryKeys: unknown[][]): void }
  widget: Pick<WidgetBridge, 'state' | 'ratingPrompts'>
  system: SystemIntegration
  speech: {
    engine: EnginePort
    getMode(): TranscriptionMode
    applyTranscriptionMode(mode: TranscriptionMode): Promise<void>
    /** Keeps a key for the speech service at hand, for whoever is signed in. */
    createPrewarm(getUserUid: () => string | null): { start(): void; stop(): void; refresh(): void }
  }
  fetch: typeof globalThis.fetch
  log: RuntimeLog
}

export type DictationRuntime = ReturnType<typeof createDictationRuntime>

/**
 * Everything that takes need, each part made once and wired to the others. It begins to work when the account says
 * so.
 */
export function createDictationRuntime(deps: DictationRuntimeDeps) {
  const { platform, settings, persistence, backend, session, mainWindow, broadcast, speech, log } = deps
  const clock = createRuntimeClock()
  const getAccount = () => accountData.get().account
  const getUserUid = () => getAccount()?.userUid ?? null
  /** Whose session has just ended: that is still theirs to be recorded. */
  let leaving: RuntimeAccount | null = null

  const host = createRendererHost({
    send: mainWindow.send,
    hasWindow: () => mainWindow.get() !== null,
    showMainWindow: mainWindow.showAndFocusMainWindow,
    getCreditBalance: () => credits.getState(),
    now: clock.now,
    defer: (run) => void clock.setTimeout(run, 0),
  })

  const analytics = createRuntimeAnalytics({
    sendToHost: host.sendEvent,
    posthog: createPosthogCapture({
      config: {
        key: settings.analyticsKey,
        host: settings.analyticsHost,
        allowedOrigins: settings.analyticsOrigins,
        internalEmailDomains: settings.internalEmailDomains,
        isDevelopment: !platform.app.isPackaged,
        developmentOverride: settings.analyticsInDevelopment,
      },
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

  const credits = createCreditBalanceStore({
    analytics,
    onCostBilledSpend: () => void accountData.refresh(['usage']),
  })
  credits.subscribe(host.pushCreditBalance)

  const rescue = createRescueStore({
    directory: join(deps.folder, 'rescue-recordings'),
    encryption: platform.encryption,
    clock,
    getUserUid,
    onChanged: broadcast.historyChanged,
    onInFlightChanged: (rescueInFlightUids) => host.setStatus({ rescueInFlightUids }),
    onUnreadableFiles: (count) =>
      analytics.captureException(new Error('rescue_store_unreadable_files'), { unreadable_count: count }),
  })

  /** A refusal is a failure, so that what is known stays until the next try. */
  const strictApiFetch: ApiFetch = async (url, init) => {
    const reply = await backend.apiFetch(url, init)
    if (!reply.ok) throw new Error(`request failed (${reply.status})`)
    return reply
  }

  function wipeUserData(): void {
    credits.reset()
    audioAnalytics.clear()
    try {
      rescue.clear()
    } catch (error) {
      log('error', 'failed to clear rescue recordings', { message: String(error) })
    }
  }

  const accountData = createAccountData({
    fetchSessionUser: session.fetchSessionUser,
    fetchUsage: () => fetchUsage(backend.apiFetch),
    async fetchTones() {
      const [list, withApps] = await Promise.all([
        fetchToneList(strictApiFetch),
        fetchTonesWithApps(strictApiFetch, deps.system.platform),
      ])
      return { list, withApps }
    },
    updateUser: async (patch) => ({ ok: (await session.updateUser(patch)).error === null }),
    onUsage: credits.seed,
    onUserCleared: wipeUserData,
    broadcastInvalidation: broadcast.queryInvalidation,
    now: clock.now,
    log: (message, details) => log('warn', message, details),
  })

  const mode = createModeControl({
    getMode: speech.getMode,
    applyMode: speech.applyTranscriptionMode,
    updateUser: accountData.updateUser,
  })
  const reconciler = createModeReconciler({
    read() {
      const { account, usage } = accountData.get()
      return { account, usageAccess: usage, ...accountData.getCloudAccess() }
    },
    getMode: speech.getMode,
    applyMode: speech.applyTranscriptionMode,
    persist: (sttModel) => accountData.updateUser({ sttModel }),
    publish: (modeReconcile) => host.setStatus({ modeReconcile }),
    notice: host.notice,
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
    host,
    rescue: toControllerRescueStore(rescue, log),
    analytics,
    settings: runtimeSettings,
    audioAnalytics,
    system: deps.system,
    db: createRuntimeDb({ ...persistence, clock, broadcastHistoryChanged: broadcast.historyChanged }),
    backend,
    clock,
    log,
  })
  controller.subscribeStatus(host.setStatus)

  const activation = createActivation({
    controller,
    accountData,
    audioAnalytics,
    backend,
    mode,
    prewarm,
    publishActive: (active) => host.setStatus({ active }),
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
  platform.app.onBeforeQuit(() => void audioAnalytics.flush())

  function pageGone(how: { windowGone?: true; newPage?: true }): void {
    host.hostGone(how)
    activation.releaseOnboardingHold()
  }

  return {
    controller,
    host,
    accountData,
    credits,
    rescue,
    settings: runtimeSettings,
    analytics,
    isActive: controller.isActive,
    /** A take is live or on its way: not the moment to close the main window. */
    isBusy: () => controller.getStatus().sessionActive,

    /** "legacy" leaves the command to the caller, who gives it to the main window. */
    dispatchWidgetCommand(command: WidgetCommand): 'controller' | 'legacy' {
      if (!controller.isActive()) return 'legacy'
      controller.handleCommand(command)
      mainWindow.send('widget-hotkey', command)
      return 'controller'
    },

    /** Follows the page of a new main window. */
    attachWindow(window: AppWindow): void {
      window.page.onNavigated(() => pageGone({ newPage: true }))
      window.page.onGone(() => pageGone({ windowGone: true }))
      window.onClosed(() => pageGone({ windowGone: true }))
    },
    setOnboardingHold: activation.setOnboardingHold,

    /** The stored session is good. */
    sessionValid: () => void accountData.refresh(['account', 'usage', 'tones']),
    accountLoaded: () => accountData.refresh(['account']),
    /** Nobody asked for that: what is being said is kept, and everything that was said before. */
    sessionEnded(user: unknown): Promise<void> {
      leaving = toRuntimeAccount(user)
      analytics.capture('auth_signed_out', { reason: 'session_invalidated' })
      leaving = null
      controller.keepUnfinishedTake()
      return accountData.refresh(['account'])
    },
    /** Whatever the user left on this machine goes. */
    signedOut: accountData.clear,
    /** A window has changed what these queries show. */
    queriesInvalidated(queryKeys: unknown[]): void {
      const resources = resourcesForQueryKeys(queryKeys)
      if (resources.length > 0) void accountData.refresh(resources)
    },
    modeChanged: activation.syncPrewarm,
    /** The window chose the mode itself: the account's preference is compared anew. */
    modeSetByWindow: reconciler.forgetApplied,
    /** A fresh widget program knows nothing. */
    widgetSpawned: controller.resyncWidget,
  }
}
