// The application from its first line to its last: read from top to bottom, this is the order in which it starts
// and the order in which it ends.

import { settings } from '../shared/build-settings'
import { createCore } from './core'
import { ensureUserDataPath, platform, state } from './foundation'
import { registerHandlers } from './handlers'
import { createPages } from './ipc/pages'
import { createRequests } from './ipc/requests'
import { followActivation } from './shell/activation'
import { DEEP_LINK_SCHEME } from './shell/deep-links'
import { isDestroyMainWindowOnCloseEnabled } from './shell/features'
import { createFirstWindow } from './shell/first-window'
import { attempt } from './shell/process'
import { createResourceAnswers } from './shell/resources'
import { installSessionPolicy } from './shell/session-policy'

const { app } = platform
const requests = createRequests()
const pages = await createPages(requests)
await app.whenReady()

// ── From here to the first window nothing waits: every answer is there before the first question.

app.setUserModelId(DEEP_LINK_SCHEME)
if (!app.isPackaged) app.setName('Wembrix Durur')
const core = createCore({ platform, state, pages, ensureUserDataPath })
const { account, window, desktop } = core
const { mainWindow, launchAtLogin } = window
installSessionPolicy(platform, settings)
platform.session.handleScheme('res', createResourceAnswers(core.resources))
registerHandlers(requests, { platform, state, core })

app.onBeforeQuit(core.persistence.database.closeAppDatabase)
app.onWillQuit(desktop.permissions.stopPermissionMonitoring)
app.onWillQuit(desktop.widget.stop)
app.onWillQuit(core.tray.destroyTray)
app.onWillQuit(window.updater.cleanupAutoUpdater)
app.onWillQuit(() => pages.whenHeardOut().then(account.auth.whenTold))
app.onAllWindowsClosed(mainWindow.ensureMainWindowForInactiveRuntime)

const firstWindow = createFirstWindow({
  mainWindow,
  showWidgetIfSessionValid: desktop.showWidgetIfSessionValid,
  checkSession: account.session.checkSession,
  startHidden: launchAtLogin.wasLaunchedAtLogin(),
  canBeMissing: isDestroyMainWindowOnCloseEnabled(),
  whenRuntimeAccountLoaded: async () => core.runtime?.accountLoaded(),
})
firstWindow.open()
window.deepLinks.initDeepLinks()
app.onOpenUrl(account.auth.handleLink)
app.onSecondLaunch(({ argv }) => void Promise.all(argv.map(account.auth.handleLink)))

// ── The rest comes up behind the window, each step whether or not the one before it worked.

await attempt('show the widget', firstWindow.showWidget)
await attempt('do without a window', firstWindow.createDeferred)
await attempt('watch the hotkeys', desktop.hotkeys.initGlobalHotkeys)
await attempt('follow the permissions', desktop.permissions.startPermissionMonitoring)
await attempt('start with the computer', launchAtLogin.applyLaunchAtLoginDefault)
await attempt('show the tray icon', core.tray.initTray)
await attempt('look for updates', window.updater.initAutoUpdater)
await attempt('build the menu', () => window.menu.initApplicationMenu(app.getName()))
await attempt('open style links', () => app.registerUrlScheme(DEEP_LINK_SCHEME))

for (const window of platform.windows.all()) window.page.lockDeveloperTools()
platform.windows.onCreated((window) => window.page.lockDeveloperTools())
followActivation(platform, state, mainWindow)
