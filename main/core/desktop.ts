/*
 * Builds the parts that deal with the user's desktop and joins them to one another, to the window
 * and to the runtime. Several of them form circles: the widget takes text, text asks the widget
 * what is in front, corrections read text, and commands ask the waiting card. Arrow functions
 * close these circles by looking up a later const when called, so none of them may run while the
 * parts are still being made. What needs the runtime falls back or does nothing while there is
 * none.
 */
import { join } from 'node:path'
import type { Platform } from '../../platform'
import type { BackendPort } from '../../shared/backend/request'
import { createRuntimeClock } from '../../shared/clock'
import type { RuntimeLog } from '../../shared/log'
import { createGrantHelper } from '../desktop/grant-helper/grant-helper'
import { createFnPreference } from '../desktop/hotkeys/fn-preference'
import { createGlobalHotkeys } from '../desktop/hotkeys/hotkeys'
import { createStoredHotkeys } from '../desktop/hotkeys/stored'
import { createInstalledApps } from '../desktop/installed-apps/installed-apps'
import { createNativePrograms } from '../desktop/native-programs'
import { createPermissions } from '../desktop/permissions/permissions'
import { toDesktopPlatform } from '../desktop/platform-word'
import { createTextInPrograms } from '../desktop/text/text'
import { runTool } from '../desktop/tools'
import { createTourHighlight } from '../desktop/widget/tour-highlight'
import { createDictionaryCorrections } from '../dictionary/corrections'
import type { Pages } from '../ipc/pages'
import type { Persistence } from '../persistence'
import type { DictationRuntime } from '../runtime/runtime'
import { createCommandDelivery } from '../shell/command-delivery'
import { describeError } from '../shell/process'
import type { ShellState } from '../shell/state'
import { createWaitingCard } from '../shell/waiting-card'
import { createWidgetStart } from '../shell/widget-start'
import type { MainWindow } from '../shell/window/main-window'
import type { Speech } from '../speech/speech'
import type { CoreBackend } from './backend'
import { createWidget } from './widget'

/** The desktop in front of the user: keys, permissions, other programs' text, and the widget. */
export function createDesktop(deps: {
  platform: Platform
  state: ShellState
  pages: Pages
  /** The user-data folder. */
  folder: string
  persistence: Persistence
  auth: CoreBackend['auth']
  session: CoreBackend['session']
  mainWindow: MainWindow
  broadcast: { historyChanged(): void; queryInvalidation(queryKeys: unknown[]): void }
  backend: BackendPort
  /**
   * Never null by its type, unlike getRuntime, so its users call it without a fallback and must
   * not do so before the core is complete.
   */
  getSpeech(): Speech
  getRuntime(): DictationRuntime | null
  log: RuntimeLog
}) {
  const { platform, state, pages, folder, persistence, auth, session } = deps
  const { mainWindow, broadcast, backend, getSpeech, getRuntime, log } = deps
  const resolveNativeBinaryPath = createNativePrograms(platform.app)

  // Gets two small functions in place of the widget, which is declared further down and cannot be
  // read yet.
  const showWidgetIfSessionValid = createWidgetStart({
    checkSession: session.checkSession,
    notifyRuntimeSessionValid: () => getRuntime()?.sessionValid(),
    widget: { isRunning: () => widget.isRunning(), start: () => widget.start() },
    syncActivationPolicy: mainWindow.syncActivationPolicy,
  })
  const commands = createCommandDelivery({
    dispatchWidgetCommand(command) {
      // The waiting card is asked first, and a command that it answers goes no further. Otherwise
      // the runtime decides; without a runtime, or without a word from it, the result is 'legacy'.
      if (waitingCard.answers(command)) return 'controller'
      return getRuntime()?.dispatchWidgetCommand(command) ?? 'legacy'
    },
    mainWindow,
    showWidgetIfSessionValid,
  })
  const hotkeys = createGlobalHotkeys({
    stored: createStoredHotkeys(join(folder, 'hotkeys.json')),
    platform,
    toggleRecording: () => void commands.sendWidgetAction('toggle-recording'),
    broadcast: (current) => void mainWindow.send('hotkeys-updated', current),
    widget: {
      // Wrapped in a function because the widget takes the hotkeys as an argument and so has to be
      // made after them. Passing widget.state.syncHotkeys itself would read the const too early
      // and throw.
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
    checkSpeechAuthorization: (options) => getSpeech().checkSpeechAuthorization(options),
    // Only the exact status 'valid' counts as yes; each other outcome of the check is taken as no
    // valid session.
    isSessionValid: async () => (await session.checkSession()).status === 'valid',
    broadcast: (snapshot) => void mainWindow.send('permissions-updated', snapshot),
    showGrantHelper: grantHelper.showAccessibilityDragHelper,
  })
  const corrections = createDictionaryCorrections({
    // Corrections read through text, and text takes the corrections as a finished value, so this
    // side has to look the other up late.
    readTextAroundRange: (request) => text.readTextAroundRange(request),
    mainWindow,
    // Without a runtime nothing counts as active, and the cards, toasts and events below are
    // dropped, not kept for later.
    isRuntimeActive: () => getRuntime()?.isActive() ?? false,
    showCard: (card) => getRuntime()?.controller.showActionCard(card),
    showToast: (message) => getRuntime()?.controller.showToast(message),
    capture: (event, properties) => getRuntime()?.analytics.capture(event, properties),
    invalidateQueries: broadcast.queryInvalidation,
    backend,
    clock: createRuntimeClock(),
  })
  const text = createTextInPrograms({
    platform,
    hotkeys,
    // Closes the circle between text and widget: the widget receives text directly, so text can
    // reach the widget only through a call.
    getFrontmostContext: (timeoutMs) => widget.frontmost.getContext(timeoutMs),
    // The refresh runs on its own; whoever asks for it is not held up until the new snapshot is
    // there.
    refreshPermissions: () => void permissions.refreshPermissionsSnapshot({ force: true, broadcast: true }),
    isOnboardingTrainingMode: state.isOnboardingTrainingMode,
    getMainWindow: mainWindow.get,
    corrections,
    onFailure: (error) => log('error', '[paste] nothing was inserted', { error: describeError(error) }),
  })
  // From here on the functions above that name the widget can run. A dispatched command still has
  // to wait for waitingCard, which it asks before the runtime.
  const widget = createWidget({
    platform,
    state,
    pages,
    persistence,
    auth,
    mainWindow,
    broadcast,
    resolveNativeBinaryPath,
    commands,
    hotkeys,
    permissions,
    text,
    corrections,
    getSpeech,
    getRuntime,
  })
  const setTourHighlight = createTourHighlight({
    windows: platform.windows,
    isMainWindowVisible: mainWindow.isVisible,
    show: widget.state.syncTourHighlight,
  })
  // Takes the widget as it is, so it must stand below it, although commands above already refers
  // to this card.
  const waitingCard = createWaitingCard({
    // Looks only for a stored cookie and does not ask the backend, so the answer is there at once.
    isSignedIn: () => auth.getCookie() !== '',
    // With the window hidden and set-up open this is true; with the window visible, or with no
    // runtime yet, it is false.
    isSetUpHidden: () => !mainWindow.isVisible() && (getRuntime()?.isSetUpOpen() ?? false),
    widget,
  })
  auth.onAuthenticated(waitingCard.signedIn)
  // Where the platform cannot list installed programs, the source is null, and the part is made
  // all the same.
  const installedApps = createInstalledApps({
    source: platform.can.installedApps ? platform.installedApps : null,
    platform: toDesktopPlatform(platform.name),
  })

  // The grant helper is left out, since permissions is the only one to use it.
  return {
    resolveNativeBinaryPath,
    showWidgetIfSessionValid,
    commands,
    hotkeys,
    permissions,
    text,
    widget,
    corrections,
    waitingCard,
    setTourHighlight,
    installedApps,
  }
}
