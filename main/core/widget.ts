/*
 * Sets up the link to the native widget program by giving each of its questions a part of the core
 * that answers. Captured sound, commands and requests about text come in from the widget; hotkeys
 * and the permission to talk go out to it. Speech and runtime are reached through getters, because
 * both are made after the widget. The polish block has its own way to the backend, the history and
 * the billing.
 */
import type { Platform } from '../../platform'
import { httpFetch } from '../../platform/http'
import { settings } from '../../shared/build-settings'
import type { GlobalHotkeys } from '../desktop/hotkeys/hotkeys'
import type { NativeProgram } from '../desktop/native-programs'
import type { DesktopPermissions } from '../desktop/permissions/permissions'
import { toDesktopPlatform } from '../desktop/platform-word'
import type { TextInPrograms } from '../desktop/text/text'
import { createWidgetLink } from '../desktop/widget/link'
import { WIDGET_BINARY_NAME } from '../desktop/widget/process'
import type { DictionaryCorrections } from '../dictionary/corrections'
import type { Pages } from '../ipc/pages'
import type { Persistence } from '../persistence'
import type { DictationRuntime } from '../runtime/runtime'
import type { createCommandDelivery } from '../shell/command-delivery'
import type { ShellState } from '../shell/state'
import type { MainWindow } from '../shell/window/main-window'
import type { Speech } from '../speech/speech'
import type { CoreBackend } from './backend'

/**
 * Counted from the moment the widget program has been spawned, not from the start of the core.
 */
const PREPARE_TEXT_AFTER_MS = 500

/** The floating widget: what it asks for, and who answers. */
export function createWidget(deps: {
  platform: Platform
  state: ShellState
  pages: Pages
  persistence: Persistence
  auth: CoreBackend['auth']
  mainWindow: MainWindow
  broadcast: { historyChanged(): void }
  resolveNativeBinaryPath(program: NativeProgram): string
  commands: ReturnType<typeof createCommandDelivery>
  hotkeys: GlobalHotkeys
  permissions: DesktopPermissions
  text: TextInPrograms
  corrections: Pick<DictionaryCorrections, 'handleAction'>
  getSpeech(): Speech
  getRuntime(): DictationRuntime | null
}) {
  const { platform, state, pages, persistence, auth, mainWindow, broadcast, resolveNativeBinaryPath } = deps
  const { commands, hotkeys, permissions, text, corrections, getSpeech, getRuntime } = deps
  // A missing runtime counts as idle, so this can be asked at any time.
  const isRuntimeActive = () => getRuntime()?.isActive() ?? false

  const widget = createWidgetLink({
    platform: toDesktopPlatform(platform.name),
    settings: persistence.settings,
    program: {
      available: platform.can.widget,
      resolveBinaryPath: () =>
        resolveNativeBinaryPath({ packageDirectory: 'native/macos-widget', binaryName: WIDGET_BINARY_NAME }),
      hideFromScreenSharing: true,
      isQuitting: state.isQuittingRequested,
      // Happens for each spawn that the link reports, so text.prepare may run more than once in
      // the life of the core. The timer is detached by unref and does not keep the process alive
      // when the application wants to end.
      onSpawned() {
        getRuntime()?.widgetSpawned()
        // The accessibility module must watch what is selected before the first take, but no window waits for it.
        setTimeout(text.prepare, PREPARE_TEXT_AFTER_MS).unref()
      },
      // Capture hears from the widget in three ways: its exit, its sound, and the messages under
      // inbound. All three look speech up at the moment of the event.
      onExit: () => getSpeech().capture.onWidgetExit(),
      onPcm: (chunk) => getSpeech().capture.onPcm(chunk),
    },
    state: {
      getCurrentHotkeys: hotkeys.getCurrentHotkeys,
      // Talking needs both a stored cookie and an unlocked computer. Signed in but locked gives
      // false, and so does unlocked but signed out.
      canTalk: () => auth.getCookie() !== '' && !platform.power.isLocked(),
      isRuntimeActive,
      wakeRendererForDictation: mainWindow.wakeRendererForDictation,
    },
    inbound: {
      onCaptureMessage: (message) => getSpeech().capture.onMessage(message),
      insertText: text.insertText,
      copySelectedText: text.copySelectedText,
      notePlace: text.notePlace,
      hasMovedOn: text.hasMovedOn,
      hasAccessibilityPermission: permissions.hasAccessibilityPermission,
      writeClipboard: platform.clipboard.writeText,
      setWidgetPlacement: persistence.settings.widgetPlacement.set,
      // A command has somewhere to go if the runtime is active or a main window exists; only when
      // both are missing is the answer no.
      hasListener: () => isRuntimeActive() || mainWindow.get() !== null,
      deliverCommand: commands.sendWidgetHotkey,
      widgetInteractionGuard: state.widgetInteractionGuard,
      showAndFocusMainWindow: mainWindow.showAndFocusMainWindow,
      handleDictionaryCorrectionAction: corrections.handleAction,
      broadcastCapturedKey: (token) => void mainWindow.send('push-to-talk-captured', { token }),
    },
    subscribeToStateReports: (listener) => pages.onMessage('widget-bridge:state-report', listener),
    polish: {
      backendBaseUrl: settings.backendUrl,
      clientKey: settings.backendClientKey,
      isPackaged: platform.app.isPackaged,
      getCookie: auth.getCookie,
      // Null stands for no known user, so the polish part has to cope with a missing id.
      getUserId: () => auth.getKnownUser()?.id ?? null,
      fetch: httpFetch,
      // An event that comes before the runtime exists is lost.
      captureAnalytics: (event, properties) => getRuntime()?.analytics.capture(event, properties),
      // The charge is not made here. It travels as a widget command with the billed text, along
      // the same way as a hotkey, and whoever handles that command does the counting.
      chargePolish: (billedText) =>
        commands.sendWidgetHotkey({ action: 'polish-billed', source: 'native_widget', billedText }),
      history: {
        // Being async, it turns an error thrown by the lookup into a rejected promise, so the
        // caller has one kind of failure to handle.
        get: async (uid) => persistence.history.getHistoryRecord(uid),
        // The page is told after the write has been called, and not at all if that call throws.
        // Announcing first could make the page read the history without the new variant.
        async appendVariant(uid, variant) {
          persistence.history.appendHistoryToneVariant({ uid, ...variant })
          broadcast.historyChanged()
        },
        async save(record) {
          persistence.history.saveHistoryRecord(record)
          broadcast.historyChanged()
        },
      },
    },
  })
  // canTalk rests on the lock and on the cookie, and these four events are the ones that can
  // change them, so each has the widget's state worked out again. Without this, a widget could go
  // on offering to talk after the computer was locked. A new condition in canTalk needs its event
  // added here.
  for (const listen of [
    platform.power.onLock,
    platform.power.onUnlock,
    auth.onAuthenticated,
    auth.onSessionEnded,
  ]) {
    listen(widget.state.syncCanTalk)
  }
  return widget
}
