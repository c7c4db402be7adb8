import Gio from 'gi://Gio'

let names: Map<string, string> | null = null

/** What people call the application whose windows have this class. */
export function applicationName(windowClass: string): string {
  names ??= namesByClass()
  return names.get(windowClass) ?? windowClass.replace(/^./, (letter) => letter.toUpperCase())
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
