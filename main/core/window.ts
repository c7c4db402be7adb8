/*
 * Makes the main window and the parts that serve the application as a whole, such as updates, menu
 * and deep links. The updater takes the finished window, while the window asks the updater about
 * downloads only through a later call. Two broadcast functions let other parts notify the page
 * without holding the window.
 */
import { readFileSync } from 'node:fs'
import { join } from 'node:path'
import type { Platform } from '../../platform'
import { pageSettings } from '../../shared/build-settings'
import type { Pages } from '../ipc/pages'
import type { DictationRuntime } from '../runtime/runtime'
import { createDeepLinks } from '../shell/deep-links'
import { createLaunchAtLogin } from '../shell/launch-at-login'
import type { OpenLink } from '../shell/links'
import { createApplicationMenu } from '../shell/menu'
import type { ShellState } from '../shell/state'
import { createUpdater } from '../shell/updates/updater'
import { createMainWindow } from '../shell/window/main-window'

/** The main window, and what belongs to the application as a whole. */
export function createWindow(deps: {
  platform: Platform
  state: ShellState
  pages: Pages
  resources: string
  openLink: OpenLink
  ensureUserDataPath(): string
  getRuntime(): DictationRuntime | null
}) {
  const { platform, state, pages, resources, openLink, ensureUserDataPath, getRuntime } = deps
  const { app } = platform
  // A packaged application ignores the variable and shows its own index.html. Otherwise the
  // variable's address is loaded, and an empty value counts as unset.
  const developmentPage = app.isPackaged ? undefined : process.env.WEMBRIX_PAGE_SERVER
  // The bridge script is read from disk at this point, so a missing file throws and no window is
  // made.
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
      // Until the runtime exists, the window sees it as inactive, not ready and not busy.
      isActive: () => getRuntime()?.isActive() ?? false,
      isPageReady: () => getRuntime()?.page.isReady() ?? false,
      isBusy: () => getRuntime()?.isBusy() ?? false,
      attachWindow: (window) => getRuntime()?.attachWindow(window),
    },
    // The updater is declared just below, so the window must not ask this while it is being made.
    isUpdateDownloading: () => updater.getUpdateSnapshot().status === 'downloading',
  })
  const updater = createUpdater({ platform, state, mainWindow, ensureUserDataPath })

  return {
    mainWindow,
    updater,
    broadcast: {
      historyChanged: () => void mainWindow.send('history-changed'),
      queryInvalidation: (queryKeys: unknown[]) => void mainWindow.send('query-invalidate', { queryKeys }),
    },
    menu: createApplicationMenu(platform),
    launchAtLogin: createLaunchAtLogin(platform, ensureUserDataPath),
    deepLinks: createDeepLinks({ app, mainWindow }),
  }
}
