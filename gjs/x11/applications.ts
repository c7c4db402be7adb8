// The applications that the user can start from the desktop, by the class of their windows.

import Gio from 'gi://Gio'
import type { Native } from '../native'
import { windowClass } from './window-class'

/** By this class the desktop knows the main window. */
export const MAIN_WINDOW_CLASS = 'ai.wembrix.voice'

/** From a checkout this application has no entry on the desktop that would name it. */
const names = new Map([[MAIN_WINDOW_CLASS, 'Wembrix']])

/** What people call the application whose windows have this class. */
export function applicationName(id: string): string {
  const known = names.get(id)
  if (known) return known
  const app = applicationsByClass([id]).get(id)
  const name: string = app?.get_display_name() ?? id.replace(/^./, (letter) => letter.toUpperCase())
  names.set(id, name)
  return name
}

/** Applications need not declare how their windows name them: classes of windows that are open now tell more. */
export function applicationsByClass(openClasses: string[]): Map<string, Native> {
  const apps: Native[] = Gio.AppInfo.get_all()
  // An application's settings may have an entry of their own, with a longer name.
  apps.sort((a, b) => a.get_id().length - b.get_id().length)
  const byClass = new Map<string, Native>()
  for (const app of apps) {
    // What runs inside a terminal has no window of its own to be known by.
    if (!app.should_show() || app.get_boolean('Terminal')) continue
    const id = windowClass(
      {
        entry: app.get_id(),
        startupClass: app.get_startup_wm_class(),
        executable: app.get_executable() ?? '',
      },
      openClasses,
    )
    if (!byClass.has(id)) byClass.set(id, app)
  }
  return byClass
}
