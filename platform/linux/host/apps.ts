import Gdk from 'gi://Gdk?version=3.0'
import Gio from 'gi://Gio'
import GLib from 'gi://GLib'
import { openWindowClasses } from '../../../native/x11/window'
import type { InstalledApp } from '../../installed-apps'
import { windowClass } from '../window-class'
import { drawIcon } from './images'

const ICON_SIZE = 64
const BATCH = 8

// biome-ignore lint/suspicious/noExplicitAny: the libraries come in untyped
type Native = any

function shownApps(): { id: string; app: Native }[] {
  const byId = new Map<string, Native>()
  // The only sure source, since applications need not declare how their windows name them.
  const openClasses = openWindowClasses()
  for (const app of Gio.AppInfo.get_all()) {
    // What runs inside a terminal has no window of its own to be known by.
    if (!app.should_show() || app.get_boolean('Terminal')) continue
    const id = windowClass(
      {
        entry: app.get_id() ?? '',
        startupClass: app.get_startup_wm_class(),
        executable: app.get_executable() ?? '',
      },
      openClasses,
    )
    if (!byId.has(id)) byId.set(id, app)
  }
  return [...byId].map(([id, app]) => ({ id, app }))
}

const pause = () =>
  new Promise<void>((done) =>
    GLib.idle_add(GLib.PRIORITY_DEFAULT_IDLE, () => {
      done()
      return GLib.SOURCE_REMOVE
    }),
  )

/** Draws the icons a few at a time, so that the windows stay responsive. */
export async function listInstalledApps(): Promise<InstalledApp[]> {
  const list: InstalledApp[] = []
  for (const { id, app } of shownApps()) {
    if (list.length % BATCH === BATCH - 1) await pause()
    list.push({
      id,
      label: app.get_display_name(),
      icon: drawIcon(app.get_icon(), ICON_SIZE),
      categories: (app.get_categories() ?? '').toLowerCase().split(';').filter(Boolean),
    })
  }
  return list
}

export function launchApp(id: string): boolean {
  const found = shownApps().find((entry) => entry.id === id)
  if (!found) return false
  try {
    return found.app.launch([], Gdk.Display.get_default().get_app_launch_context())
  } catch {
    return false
  }
}
