// The desktop's services as the main window calls them.

import type { Platform } from '../../platform'
import {
  WIDGET_SETTING_NAMES,
  WIDGET_SETTINGS,
  type WidgetSettingName,
  type WidgetSettingValue,
} from '../../shared/settings/widget'
import type { Handle } from '../ipc/registry'
import type { ScreenContext, ScreenContextOptions, UpdateSnapshot } from '../ipc/schemas'
import type { SettingStore } from '../persistence/settings/setting-file'
import type { DeviceSettings } from '../persistence/settings/settings'
import type { GlobalHotkeys } from './hotkeys/hotkeys'
import { getDeviceInfo } from './installed-apps/device-info'
import type { createInstalledApps } from './installed-apps/installed-apps'
import type { DesktopPermissions } from './permissions/permissions'
import type { WidgetLink } from './widget/link'
import { isRatingPromptId } from './widget/rating-prompts'
import type { TourHighlight } from './widget/state'

/**
 * The services are built elsewhere and passed in. The handlers keep no state of their own, so what
 * a call changes lives in these objects.
 */
interface AppHandlersDeps {
  platform: Pick<Platform, 'name' | 'app' | 'clipboard'>
  settings: DeviceSettings
  widget: WidgetLink
  hotkeys: GlobalHotkeys
  permissions: DesktopPermissions
  installedApps: ReturnType<typeof createInstalledApps>
  setTourHighlight(highlight: TourHighlight): void
  getScreenContext(options?: ScreenContextOptions): Promise<ScreenContext>
  shell: {
    /** Every window and the dictation runtime load anew what these queries show. */
    invalidateQueries(queryKeys: unknown[]): void
    broadcastHistoryChanged(): void
    showWidgetIfSessionValid(options: { skipEmailVerificationCheck: boolean }): Promise<unknown>
    consumePendingStyleShare(): string | null
    getLaunchAtLogin(): boolean
    setLaunchAtLogin(enabled: boolean): boolean
  }
  updates: {
    getUpdateSnapshot(): UpdateSnapshot
    checkForUpdates(): Promise<void>
    downloadUpdate(): Promise<void>
    quitAndInstall(): void
  }
}

/**
 * Ties channel names to service functions. Many are handed over bare, without their object, so a
 * service used this way must not depend on `this`; the hotkeys, for one, keep their state in a
 * closure. A wrapper stands where arguments are fixed, checked or added, or where a failure is
 * turned into a plain answer.
 */
export function registerAppHandlers(handle: Handle, deps: AppHandlersDeps): void {
  const { platform, settings, widget, hotkeys, permissions, installedApps, shell, updates } = deps
  // Taken once at registration. Replacing either object on `widget` later would not reach the
  // handlers below.
  const { state, ratingPrompts } = widget

  handle('version', () => platform.app.version)
  handle('device-info', () => getDeviceInfo(platform))
  handle('get-installed-apps', installedApps.getInstalledApps)
  handle('get-installed-app-icon', installedApps.getInstalledAppIcon)
  handle('get-installed-package-ids', installedApps.getInstalledPackageIds)
  handle('open-installed-app', installedApps.openInstalledApp)
  handle('focused-app-get', widget.frontmost.getFocusedApp)
  handle('screen-context-get', deps.getScreenContext)
  // Answers true once the write is done. A failed write rejects the call and never answers false.
  handle('clipboard-write-rich', async (content) => {
    await platform.clipboard.write(content)
    return true
  })

  handle('hotkeys-get', hotkeys.getCurrentHotkeys)
  // Takes a patch: a hotkey that is absent or blank keeps its stored value. The answer is the full
  // pair, given after it was written and applied.
  handle('hotkeys-set', hotkeys.updateGlobalHotkeys)
  // Pause and resume belong together. Pausing drops the registered shortcut and suspends the talk
  // key, and resuming applies the current pair again, so a window that pauses has to resume.
  handle('hotkeys-pause', hotkeys.pauseGlobalHotkeys)
  handle('hotkeys-resume', hotkeys.resumeGlobalHotkeys)

  handle('permissions-get', permissions.getPermissionsSnapshot)
  // The options are fixed here, so the calling window can't choose them.
  handle('permissions-get-force', () =>
    permissions.refreshPermissionsSnapshot({ force: true, broadcast: true }),
  )
  handle('permission-request', permissions.requestPermission)
  handle('permission-open-settings', permissions.openPermissionSettings)

  handle('query-invalidate', shell.invalidateQueries)
  handle('history-changed', shell.broadcastHistoryChanged)
  handle('deep-link-consume-style-share', shell.consumePendingStyleShare)
  handle('launch-at-login-get', shell.getLaunchAtLogin)
  handle('launch-at-login-set', shell.setLaunchAtLogin)

  handle('update-state-get', updates.getUpdateSnapshot)
  // Checking and downloading resolve without a value. A window that wants the outcome reads it
  // through `update-state-get`.
  handle('update-check', updates.checkForUpdates)
  handle('update-download', updates.downloadUpdate)
  handle('update-install', updates.quitAndInstall)

  // The hotkeys are set up after the widget call has succeeded; if it rejects, they are left as
  // they were. `initGlobalHotkeys` reads the stored pair again and sends it to the widget, and it
  // may run repeatedly because its quit hook is added once.
  handle('show-widget', async () => {
    await shell.showWidgetIfSessionValid({ skipEmailVerificationCheck: true })
    hotkeys.initGlobalHotkeys()
  })
  handle('widget-bridge-restart', widget.restart)
  handle('widget-tour-highlight-set', deps.setTourHighlight)

  // Nobody should see an error because an opinion could not be asked for.
  handle('widget-feedback-banner-show', ({ trigger }) =>
    ratingPrompts.checkAndMaybeShowFeedbackBanner(trigger !== null).catch(() => false),
  )
  // A failed check looks to the window like having no prompt to show.
  handle('rating-prompt-check', () => ratingPrompts.checkAndMaybeShowRatingPrompt().catch(() => null))
  // The id comes from the window, so it is checked first. An unknown one is ignored without an
  // error.
  handle('rating-prompt-force-show', (prompt) => {
    if (isRatingPromptId(prompt)) ratingPrompts.forceShowRatingPrompt(prompt)
  })
  // Both an unknown id and a failed write end quietly, so a normal return doesn't prove that
  // something was stored.
  handle('rating-prompt-seed', async (prompt, isoDate) => {
    if (isRatingPromptId(prompt)) await ratingPrompts.seedRatingPromptAction(prompt, isoDate).catch(() => {})
  })

  // Each setting is stored first, and the widget is told what was stored.
  for (const name of WIDGET_SETTING_NAMES) {
    // The stem yields two channels: a stem `x` would give `x-get` and `x-set`. A new name in the
    // list thus gets its handlers with no change here.
    const { stem } = WIDGET_SETTINGS[name]
    // Widened on purpose: `name` is a union here, and TypeScript would otherwise want a value for
    // `set` that fits all the settings at once.
    const setting: SettingStore<WidgetSettingValue<WidgetSettingName>> = settings[name]
    handle(`${stem}-get`, setting.get)
    handle(`${stem}-set`, async (value) => {
      // A rejected write skips the sync, so the widget isn't told of a value that was not kept.
      // The window gets back what the store returned, which need not equal what it sent.
      const stored = await setting.set(value)
      // Passes the name without the value, so the store must already hold the new one.
      state.syncSetting(name)
      return stored
    })
  }

  // The window's own diagnostics. The core keeps no log that they could go to.
  handle('app-packages-log', () => {})
}
