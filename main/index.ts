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
const { mainWindow, session, launchAtLogin } = core
installSessionPolicy(platform, settings)
platform.session.handleScheme('res', createResourceAnswers(core.resources))
registerHandlers(requests, { platform, state, core })

app.onBeforeQuit(core.persistence.database.closeAppDatabase)
app.onWillQuit(core.permissions.stopPermissionMonitoring)
app.onWillQuit(core.widget.stop)
app.onWillQuit(core.tray.destroyTray)
app.onWillQuit(core.updater.cleanupAutoUpdater)
app.onWillQuit(pages.whenHeardOut)
app.onAllWindowsClosed(mainWindow.ensureMainWindowForInactiveRuntime)

const firstWindow = createFirstWindow({
  mainWindow,
  showWidgetIfSessionValid: core.showWidgetIfSessionValid,
  checkSession: session.checkSession,
  startHidden: launchAtLogin.wasLaunchedAtLogin(),
  canBeMissing: isDestroyMainWindowOnCloseEnabled(),
  whenRuntimeAccountLoaded: async () => core.runtime?.accountLoaded(),
})
firstWindow.open()
core.deepLinks.initDeepLinks()
app.onOpenUrl(core.auth.handleLink)
app.onSecondLaunch(({ argv }) => void Promise.all(argv.map(core.auth.handleLink)))

// ── The rest comes up behind the window, each step whether or not the one before it worked.

await attempt('show the widget', firstWindow.showWidget)
await attempt('do without a window', firstWindow.createDeferred)
await attempt('watch the hotkeys', core.hotkeys.initGlobalHotkeys)
await attempt('follow the permissions', core.permissions.startPermissionMonitoring)
await attempt('start with the computer', launchAtLogin.applyLaunchAtLoginDefault)
await attempt('show the tray icon', core.tray.initTray)
await attempt('look for updates', core.updater.initAutoUpdater)
await attempt('build the menu', () => core.menu.initApplicationMenu(app.getName()))
await attempt('open style links', () => app.registerUrlScheme(DEEP_LINK_SCHEME))

for (const window of platform.windows.all()) window.page.lockDeveloperTools()
platform.windows.onCreated((window) => window.page.lockDeveloperTools())
followActivation(platform, state, mainWindow)
