import GLib from 'gi://GLib'
import { readEntries } from '../../../gjs/x11/applications'
import type { InstalledApp } from '../../installed-apps'
import { drawIcon } from './images'
import { createLaunchContext } from './launch'

const ICON_SIZE = 64
const BATCH = 8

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
  for (const { id, name, app } of readEntries()) {
    if (list.length % BATCH === BATCH - 1) await pause()
    list.push({
      id,
      label: name,
      icon: drawIcon(app.get_icon(), ICON_SIZE),
      categories: (app.get_categories() ?? '').toLowerCase().split(';').filter(Boolean),
    })
  }
  return list
}

export function launchApp(id: string): boolean {
  const entry = readEntries().find((each) => each.id === id)
  if (!entry) return false
  try {
    return entry.app.launch([], createLaunchContext(entry.app))
  } catch {
    return false
  }
}
