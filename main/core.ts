// What the core is made of: every part made once and given the others that it needs.

import { readFileSync } from 'node:fs'
import { join } from 'node:path'
import type { Platform } from '../platform'
import { pageSettings, settings, webSiteUrl } from '../shared/build-settings'
import { createRuntimeClock } from '../shared/clock'
import type { RuntimeLog } from '../shared/log'
import { createAuthClient } from './backend/auth/client'
import { createSessionCheck } from './backend/auth/session-check'
import { createAuthFetch, createBackendApiFetch } from './backend/fetch/auth-fetch'
import { createGrantHelper } from './desktop/grant-helper/grant-helper'
import { createFnPreference } from './desktop/hotkeys/fn-preference'
import { createGlobalHotkeys } from './desktop/hotkeys/hotkeys'
import { createStoredHotkeys } from './desktop/hotkeys/stored'
import { createInstalledApps } from './desktop/installed-apps/installed-apps'
import { createNativePrograms } from './desktop/native-programs'
import { createPermissions } from './desktop/permissions/permissions'
import { toDesktopPlatform } from './desktop/platform-word'
import { createTextInPrograms } from './desktop/text/text'
import { runTool } from './desktop/tools'
import { createWidgetBridge } from './desktop/widget/bridge'
import { WIDGET_BINARY_NAME } from './desktop/widget/process'
import type { Pages } from './ipc/pages'
import { createPersistence } from './persistence'
import { createDictationRuntime, type DictationRuntime } from './runtime/runtime'
import { createSystemIntegration } from './runtime/system'
import { createDeepLinks } from './shell/deep-links'
import { createLaunchAtLogin } from './shell/launch-at-login'
import { createLinkOpener } from './shell/links'
import { createApplicationMenu } from './shell/menu'
import type { ShellState } from './shell/state'
import { createTray } from './shell/tray'
import { createUpdater } from './shell/updates/updater'
import { createWidgetCommands } from './shell/widget-commands'
import { createWidgetStart } from './shell/widget-start'
import { createMainWindow } from './shell/window/main-window'
import { createSpeech, SPEECH_PROGRAM } from './speech/speech'

const PREPARE_TEXT_AFTER_MS = 2000

export interface CoreDeps {
  platform: Platform
  state: ShellState
  pages: Pages
  ensureUserDataPath(): string
}

export function createCore({ platform, state, pages, ensureUserDataPath }: CoreDeps) {
  const { app, can } = platform
  const folder = ensureUserDataPath()
  const resources = join(app.path, 'resources')
  const openLink = createLinkOpener(platform)
  // Made last, and reached by the others only once something happens.
  let runtime: DictationRuntime | null = null
  const isRuntimeActive = () => runtime?.isActive() ?? false
  const log: RuntimeLog = (level, message, details) => console[level](message, details ?? {})

  // ── What is kept, and who is signed in

  const persistence = createPersistence({ folder, encryption: platform.encryption, clock: Date })
  const auth = createAuthClient({
    backendUrl: settings.backendUrl,
    webSiteUrl: settings.webSiteUrl,
    clientKey: settings.backendClientKey,
    sessionFile: () => join(folder, 'session.bin'),
    encryption: platform.encryption,
    openExternal: openLink,
    fetch,
    now: Date.now,
    log,
  })
  const session = createSessionCheck(auth)
  const authFetch = createAuthFetch({
    backendBaseUrl: settings.backendUrl,
    clientKey: settings.backendClientKey,
    getCookie: auth.getCookie,
    fetch,
    onUnauthorized: () => void session.checkSession(),
  })
  const backend = {
    baseUrl: settings.backendUrl.trim().replace(/\/+$/, '') || null,
    apiFetch: createBackendApiFetch(authFetch),
  }

  // ── The window

  const developmentPage = app.isPackaged ? undefined : process.env.WEMBRIX_PAGE_SERVER
  const mainWindow = createMainWindow({
    platform,
    state,
    pages,
    openLink,
    title: app.getName(),
    icon: join(resources, 'build/icon.png'),
    content: developmentPage ? { url: developmentPage } : { page: 'index.html' },
    bridge: {
      script: readFileSync(join(app.path, 'out/bridge/index.js'), 'utf8'),
      data: { settings: pageSettings(), fnKey: platform.fnKey.label },
    },
    runtime: {
      isActive: isRuntimeActive,
      isHostReady: () => runtime?.host.isReady() ?? false,
      isBusy: () => runtime?.isBusy() ?? false,
      attachWindow: (window) => runtime?.attachWindow(window),
    },
    isUpdateDownloading: () => updater.getUpdateSnapshot().status === 'downloading',
  })
  const broadcast = {
    historyChanged: () => void mainWindow.send('history-changed'),
    queryInvalidation: (queryKeys: unknown[]) => void mainWindow.send('query-invalidate', { queryKeys }),
  }
  const menu = createApplicationMenu(platform)
  const updater = createUpdater({ platform, state, mainWindow, ensureUserDataPath })
  const launchAtLogin = createLaunchAtLogin(platform, ensureUserDataPath)
  const deepLinks = createDeepLinks({ app, mainWindow })

  // ── The desktop in front of the user

  const resolveNativeBinaryPath = createNativePrograms(app)
  const showWidgetIfSessionValid = createWidgetStart({
    checkSession: session.checkSession,
    notifyRuntimeSessionValid: () => runtime?.sessionValid(),
    widget: { isRunning: () => widget.isRunning(), start: () => widget.start() },
    syncActivationPolicy: mainWindow.syncActivationPolicy,
  })
  const commands = createWidgetCommands({
    dispatchWidgetCommand: (command) => runtime?.dispatchWidgetCommand(command) ?? 'legacy',
    mainWindow,
    showWidgetIfSessionValid,
  })
  const hotkeys = createGlobalHotkeys({
    stored: createStoredHotkeys(join(folder, 'hotkeys.json')),
    platform,
    toggleRecording: () => void commands.sendWidgetAction('toggle-recording'),
    broadcast: (current) => void mainWindow.send('hotkeys-updated', current),
    widget: {
      syncHotkeys: (current) => widget.state.syncHotkeys(current),
      syncPushToTalkSuspended: (suspended) => widget.state.syncPushToTalkSuspended(suspended),
    },
    syncFnKey: createFnPreference({ platform, runTool, statePath: join(folder, 'fn-key-behavior.json') }),
  })
  const grantHelper = createGrantHelper({
    platform,
    runTool,
    executable: process.execPath,
    parentPid: process.ppid,
  })
  const permissions = createPermissions({
    platform,
    checkSpeechAuthorization: (options) => speech.checkSpeechAuthorization(options),
    isSessionValid: async () => (await session.checkSession()).status === 'valid',
    broadcast: (snapshot) => void mainWindow.send('permissions-updated', snapshot),
    showGrantHelper: grantHelper.showAccessibilityDragHelper,
  })
  const text = createTextInPrograms({
    platform,
    getFrontmostContext: (timeoutMs) => widget.frontmost.getContext(timeoutMs),
    refreshPermissions: () => void permissions.refreshPermissionsSnapshot({ force: true, broadcast: true }),
    isOnboardingTrainingMode: state.isOnboardingTrainingMode,
    getMainWindow: mainWindow.get,
    corrections: {
      startPasteCorrectionWatch() {},
      finalizePasteCorrectionWatch() {},
      notifyOwnWindowPaste: (_window, pasted) =>
        void mainWindow.send('dictionary-correction:own-window-paste', { text: pasted }),
    },
  })
  const widget = createWidgetBridge({
    available: can.widget,
    platform: toDesktopPlatform(platform.name),
    resolveBinaryPath: () =>
      resolveNativeBinaryPath({ packageDirectory: 'native/macos-widget', binaryName: WIDGET_BINARY_NAME }),
    hideFromScreenSharing: true,
    isQuitting: state.isQuittingRequested,
    settings: persistence.settings,
    getCurrentHotkeys: hotkeys.getCurrentHotkeys,
    isRuntimeActive,
    onSpawned() {
      runtime?.widgetSpawned()
      // The first take finds it loaded, and the windows needn't wait for it.
      setTimeout(text.prepare, PREPARE_TEXT_AFTER_MS).unref()
    },
    onExit: () => speech.capture.onWidgetExit(),
    onPcm: (chunk) => speech.capture.onPcm(chunk),
    onCaptureMessage: (message) => speech.capture.onMessage(message),
    insertText: text.insertText,
    copySelectedText: text.copySelectedText,
    hasAccessibilityPermission: permissions.hasAccessibilityPermission,
    writeClipboard: platform.clipboard.writeText,
    setWidgetPlacement: persistence.settings.widgetPlacement.set,
    hasListener: () => isRuntimeActive() || mainWindow.get() !== null,
    deliverCommand: commands.sendWidgetHotkey,
    widgetInteractionGuard: state.widgetInteractionGuard,
    showAndFocusMainWindow: mainWindow.showAndFocusMainWindow,
    wakeRendererForDictation: mainWindow.wakeRendererForDictation,
    broadcastCapturedKey: (token) => void mainWindow.send('push-to-talk-captured', { token }),
    subscribeToStateReports: (listener) =>
      pages.onMessage('widget-bridge:state-report', listener as (message: unknown) => void),
    polish: {
      backendBaseUrl: settings.backendUrl,
      clientKey: settings.backendClientKey,
      isPackaged: app.isPackaged,
      getCookie: auth.getCookie,
      fetch,
      captureAnalytics: (event, properties) => runtime?.analytics.capture(event, properties),
      chargePolish: (billedText) =>
        commands.sendWidgetHotkey({ action: 'polish-billed', source: 'native_widget', billedText }),
      history: {
        get: async (uid) => persistence.history.getHistoryRecord(uid),
        appendVariant: async (uid, variant) =>
          persistence.history.appendHistoryToneVariant({ uid, ...variant }),
        save: async (record) => persistence.history.saveHistoryRecord(record),
      },
    },
  })
  const installedApps = createInstalledApps({
    source: can.installedApps ? platform.installedApps : null,
    platform: toDesktopPlatform(platform.name),
  })

  // ── Dictation

  const speech = createSpeech({
    folder,
    speechUrl: settings.speechUrl,
    backend,
    canRecognize: can.speech,
    resolveSpeechProgram: () => resolveNativeBinaryPath(SPEECH_PROGRAM),
    widget,
    broadcast: (channel, ...values) => void mainWindow.send(channel, ...values),
    notifyRuntimeModeChanged: () => runtime?.modeChanged(),
    notifyRuntimeModeSetByWindow: () => runtime?.modeSetByWindow(),
    fetch,
    clock: createRuntimeClock(),
    log,
  })
  runtime = createDictationRuntime({
    platform,
    folder,
    settings,
    persistence,
    backend,
    session: { ...session, updateUser: auth.updateUser },
    mainWindow,
    broadcast,
    widget,
    system: createSystemIntegration({
      platform,
      text,
      widget,
      permissions,
      hotkeys,
      settings: persistence.settings,
    }),
    speech: speech.takes,
    fetch,
    log,
  })

  const tray = createTray({
    platform,
    icon: join(resources, 'build/tray-icon.png'),
    feedbackSurveyUrl: webSiteUrl('/survey/feedback'),
    openLink,
    showAndFocusMainWindow: mainWindow.showAndFocusMainWindow,
    showWidget: () => showWidgetIfSessionValid({ skipEmailVerificationCheck: true }),
    sendWidgetAction: commands.sendWidgetAction,
    navigate: (target, options) => runtime?.host.navigate(target, options),
    requestQuit: state.requestQuit,
  })

  return {
    resources,
    openLink,
    persistence,
    auth,
    authFetch,
    session,
    mainWindow,
    broadcast,
    menu,
    updater,
    launchAtLogin,
    deepLinks,
    showWidgetIfSessionValid,
    commands,
    hotkeys,
    permissions,
    text,
    widget,
    installedApps,
    runtime,
    speech,
    tray,
  }
}
export type Core = ReturnType<typeof createCore>
