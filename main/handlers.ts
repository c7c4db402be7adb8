/*
 * Wires the parts of the core to the request channels: each family's register function gets a way
 * to register and the operations it needs. The closures written here join parts that would
 * otherwise have to know each other, such as the end of a session with the corrections, the
 * runtime and the sign-in card. The runtime may be absent, so its uses here skip it, yield null or
 * throw.
 */
import type { Platform } from '../platform'
import { createInvalidations } from './backend/account/invalidations'
import { RESOURCE_QUERY_KEYS } from './backend/account/resources'
import { registerAuthHandlers } from './backend/auth/handlers'
import type { Core } from './core'
import { registerAppHandlers } from './desktop/handlers'
import type { Requests } from './ipc/requests'
import { registerDbHandlers, registerRescueStoreHandlers } from './persistence'
import { registerDictationHandlers, registerDictationRuntimeHandlers } from './runtime/page/handlers'
import type { ShellState } from './shell/state'
import { registerWindowHandlers } from './shell/window/handlers'

/** Everything that a page can ask, family by family, there before the first page is. */
export function registerHandlers(
  requests: Requests,
  { platform, state, core }: { platform: Platform; state: ShellState; core: Core },
): void {
  const { handle } = requests
  const { account, window, desktop, persistence, runtime, speech } = core
  const { mainWindow, broadcast, launchAtLogin } = window
  const { commands, text, corrections, showWidgetIfSessionValid } = desktop
  // A change has two audiences: the windows, through the broadcast, and the dictation runtime when
  // there is one. Both get the same keys; leave one out and it isn't told that its data is stale.
  const invalidateQueries = createInvalidations((queryKeys) => {
    broadcast.queryInvalidation(queryKeys)
    runtime?.queriesInvalidated(queryKeys)
  })

  registerWindowHandlers(handle, {
    platform,
    state,
    mainWindow,
    menu: window.menu,
    openLink: core.openLink,
    sendWidgetAction: commands.sendWidgetAction,
    dispatchWidgetCommand: commands.dispatchWidgetCommand,
  })
  registerAppHandlers(handle, {
    platform,
    settings: persistence.settings,
    widget: desktop.widget,
    hotkeys: desktop.hotkeys,
    permissions: desktop.permissions,
    installedApps: desktop.installedApps,
    setTourHighlight: desktop.setTourHighlight,
    getScreenContext: text.getScreenContext,
    updates: window.updater,
    shell: {
      invalidateQueries,
      broadcastHistoryChanged: broadcast.historyChanged,
      showWidgetIfSessionValid,
      consumePendingStyleShare: window.deepLinks.consumePendingStyleShare,
      getLaunchAtLogin: launchAtLogin.getLaunchAtLogin,
      setLaunchAtLogin: launchAtLogin.setLaunchAtLogin,
    },
  })
  registerDbHandlers(handle, persistence)
  // The window's own diagnostics. The core keeps no log that they could go to.
  handle('widget-log', () => {})
  handle('system-paste-text', text.systemPasteText)
  handle('system-paste-replace-text', text.systemPasteReplaceText)
  handle('system-copy-selection', text.systemCopySelection)
  registerAuthHandlers(requests, {
    auth: account.auth,
    newcomers: account.newcomers,
    authFetch: account.authFetch,
    session: account.session,
    showWidgetIfSessionValid,
    stopWidget: desktop.widget.stop,
    closeWidgetWindow: mainWindow.syncActivationPolicy,
    notifyRuntimeSignedOut() {
      corrections.forgetUser()
      runtime?.signedOut()
    },
    // Unlike the plain sign-out above, this waits for the runtime: the card that asks to sign in
    // comes up after the runtime is through with the ended session, and not at all if that step
    // rejects.
    async notifyRuntimeSessionEnded(user) {
      corrections.forgetUser()
      await runtime?.sessionEnded(user)
      desktop.waitingCard.askToSignIn()
    },
    notifyAccountChanged: () => invalidateQueries(RESOURCE_QUERY_KEYS.account),
    notifyPage: mainWindow.sendUnchecked,
  })
  speech.registerLocalTranscriptionHandlers(handle)
  registerDictationHandlers(handle, {
    engine: speech.takes.engine,
    broadcastState: (patch) => void mainWindow.send('dictation:state', patch),
  })
  // The family is registered with or without a runtime. Without one, this getter throws when it is
  // called, so a handler gets a readable error and not undefined.
  registerDictationRuntimeHandlers(handle, () => {
    if (!runtime) throw new Error('The main-process dictation runtime is not enabled.')
    return runtime
  })
  registerRescueStoreHandlers(handle, {
    history: persistence.history,
    // Looked up at each call. Here a missing runtime gives null and no error, so the handlers have
    // to cope with having no store.
    getRescueStore: () => runtime?.rescue ?? null,
    clearPageDatabases: () => platform.session.clearStorage('indexeddb'),
  })
}
