import type { Platform } from '../platform'
import { createInvalidations } from './backend/account/invalidations'
import { RESOURCE_QUERY_KEYS } from './backend/account/resources'
import { registerAuthHandlers } from './backend/auth/handlers'
import type { Core } from './core'
import { registerAppHandlers } from './desktop/handlers'
import type { Requests } from './ipc/requests'
import { registerDbHandlers, registerRescueStoreHandlers } from './persistence'
import { registerDictationHandlers, registerDictationRuntimeHandlers } from './runtime/host/handlers'
import type { ShellState } from './shell/state'
import { registerWindowHandlers } from './shell/window/handlers'

/** Everything that a page can ask, family by family, there before the first page is. */
export function registerHandlers(
  requests: Requests,
  { platform, state, core }: { platform: Platform; state: ShellState; core: Core },
): void {
  const { handle } = requests
  const { mainWindow, broadcast, commands, runtime, speech } = core
  const invalidateQueries = createInvalidations((queryKeys) => {
    broadcast.queryInvalidation(queryKeys)
    runtime?.queriesInvalidated(queryKeys)
  })

  registerWindowHandlers(handle, { platform, state, ...core, ...commands })
  registerAppHandlers(handle, {
    platform,
    ...core,
    settings: core.persistence.settings,
    getScreenContext: core.text.getScreenContext,
    updates: core.updater,
    shell: {
      ...core,
      ...core.launchAtLogin,
      ...core.deepLinks,
      invalidateQueries,
      broadcastHistoryChanged: broadcast.historyChanged,
    },
  })
  registerDbHandlers(handle, core.persistence)
  // The window's own diagnostics. The core keeps no log that they could go to.
  handle('widget-log', () => {})
  handle('system-paste-text', core.text.systemPasteText)
  handle('system-paste-replace-text', core.text.systemPasteReplaceText)
  handle('system-copy-selection', core.text.systemCopySelection)
  registerAuthHandlers(requests, {
    ...core,
    stopWidget: core.widget.stop,
    closeWidgetWindow: mainWindow.syncActivationPolicy,
    notifyRuntimeSignedOut() {
      core.corrections.abandonPasteCorrectionWatch()
      runtime?.signedOut()
    },
    async notifyRuntimeSessionEnded(user) {
      core.corrections.abandonPasteCorrectionWatch()
      await runtime?.sessionEnded(user)
      core.waitingCard.askToSignIn()
    },
    notifyAccountChanged: () => invalidateQueries(RESOURCE_QUERY_KEYS.account),
    notifyPage: mainWindow.sendUnchecked,
  })
  speech.registerLocalTranscriptionHandlers(handle)
  registerDictationHandlers(handle, {
    getEngine: speech.getWindowEngine,
    broadcastState: (patch) => void mainWindow.send('dictation:state', patch),
  })
  registerDictationRuntimeHandlers(handle, () => {
    if (!runtime) throw new Error('The main-process dictation runtime is not enabled.')
    return runtime
  })
  registerRescueStoreHandlers(handle, {
    ...core.persistence,
    getRescueStore: () => runtime?.rescue ?? null,
    clearPageDatabases: () => platform.session.clearStorage('indexeddb'),
  })
}
