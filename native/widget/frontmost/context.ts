// Which program the user is in: the words go there, and their style depends on it.

import Gio from 'gi://Gio'
import Wnck from 'gi://Wnck?version=3.0'
import type { Native } from '../native'
import type { Box } from '../ui/paint'
import { browserName, hostnameOf, tabTitle } from './browsers'
import { readPageUrl } from './page'

export interface FrontmostContext {
  success: boolean
  name?: string
  bundleId?: string
  windowTitle?: string | null
  url?: string | null
  isBrowser?: boolean
  browserName?: string | null
  tabTitle?: string | null
  hostname?: string | null
  timestamp?: string
}

export function createFrontmost({ ownPid, onChange }: { ownPid: number; onChange(): void }) {
  const screen = Wnck.Screen.get_default()
  screen.force_update()
  let front: Native = null
  let page: { key: string; url: string | null } = { key: '', url: null }
  let names: Map<string, string> | null = null

  // While the user writes a comment in one of the widget's own fields, the program behind it stays in front.
  function update(): void {
    const active = screen.get_active_window()
    if (active?.get_pid() === ownPid || active === front) return
    front = active
    onChange()
  }
  screen.connect('active-window-changed', update)
  front = screen.get_active_window()

  function read(): FrontmostContext {
    if (!front) return { success: false }
    const bundleId: string = front.get_class_group_name() ?? ''
    const title: string = front.get_name() ?? ''
    const browser = browserName(bundleId)
    const url = browser ? pageUrl(title) : null
    return {
      success: true,
      name: displayName(bundleId),
      bundleId,
      windowTitle: title || null,
      url,
      isBrowser: browser !== null,
      browserName: browser,
      tabTitle: browser && tabTitle(title, browser),
      hostname: hostnameOf(url),
      timestamp: new Date().toISOString(),
    }
  }

  /** The core asks every second while a take runs: another page nearly always has another title. */
  function pageUrl(title: string): string | null {
    const key = `${front.get_xid()} ${title}`
    if (page.key !== key || page.url === null) page = { key, url: readPageUrl(front.get_pid()) }
    return page.url
  }

  function displayName(windowClass: string): string {
    names ??= namesByClass()
    return names.get(windowClass.toLowerCase()) ?? windowClass
  }

  return {
    read,
    pid: (): number | null => front?.get_pid() ?? null,
    place(): Box | null {
      if (!front) return null
      const [x, y, width, height] = front.get_geometry()
      return { x, y, width, height }
    },
    activate: (timestamp: number): void => front?.activate(timestamp),
  }
}

function namesByClass(): Map<string, string> {
  const names = new Map<string, string>()
  for (const app of Gio.AppInfo.get_all()) {
    const id: string = app.get_id()?.replace(/\.desktop$/, '') ?? ''
    for (const key of [id, app.get_startup_wm_class?.()]) {
      if (key && !names.has(key.toLowerCase())) names.set(key.toLowerCase(), app.get_name())
    }
  }
  return names
}
