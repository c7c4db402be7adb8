/*
 * Puts an icon with a menu into the desktop's status area and turns clicks into calls on the
 * functions handed in. It keeps no state of its own: initTray hands the whole menu to the platform
 * once, and destroyTray takes the icon away again.
 */
import type { Platform } from '../../platform'
import type { RuntimeSettingsSection } from '../ipc/schemas'
import type { OpenLink } from './links'

interface TrayDeps {
  platform: Pick<Platform, 'can' | 'tray'>
  icon: string
  feedbackSurveyUrl: string
  openLink: OpenLink
  showAndFocusMainWindow(): void
  showWidget(): Promise<unknown>
  sendWidgetAction(action: string, source: 'tray'): Promise<void>
  /** Shows a page of the main window as soon as the window can. */
  navigate(target: 'settings', options: { settingsSection: RuntimeSettingsSection }): void
  requestQuit(): void
}

/** The icon in the desktop's status area: the way back when no window is open. */
export function createTray(deps: TrayDeps) {
  const { tray, can } = deps.platform
  // A click has no caller to hand a rejection to, so the entries that start a promise end it here;
  // otherwise it would surface as an unhandled rejection.
  const ignore = () => {}

  // Report a Problem, for example, ends as navigate('settings', { settingsSection: 'report-issue'
  // }), after the window was brought forward.
  function openSettingsSection(settingsSection: RuntimeSettingsSection): void {
    deps.showAndFocusMainWindow()
    deps.navigate('settings', { settingsSection })
  }

  return {
    initTray() {
      // Without a status area nothing is shown, and no error is raised.
      if (!can.tray) return
      tray.show({
        icon: deps.icon,
        tooltip: 'Wembrix',
        menu: [
          { label: 'Open Wembrix', click: deps.showAndFocusMainWindow },
          { label: 'Show Widget', click: () => void deps.showWidget().catch(ignore) },
          'separator',
          {
            label: 'Toggle Recording',
            click: () => void deps.sendWidgetAction('toggle-recording', 'tray').catch(ignore),
          },
          'separator',
          { label: 'Send Feedback', click: () => void deps.openLink(deps.feedbackSurveyUrl).catch(ignore) },
          { label: 'Report a Problem', click: () => openSettingsSection('report-issue') },
          { label: 'Suggest a Feature', click: () => openSettingsSection('suggest-feature') },
          'separator',
          { label: 'Quit', click: deps.requestQuit },
        ],
      })
    },
    destroyTray: () => tray.remove(),
  }
}
