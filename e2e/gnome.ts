// GNOME as most people have it, on Wayland, in place of the X server and the window manager of a virtual desktop.

import { type ChildProcess, execFileSync } from 'node:child_process'
import { mkdirSync } from 'node:fs'
import { join } from 'node:path'
import { createGnomeExtension } from '../platform/linux/gnome-extension'
import { GNOME_EXTENSION } from '../shared/gnome-extension'

const forms = join(import.meta.dirname, '../out/gnome-shell')

export const GNOME_ENV: NodeJS.ProcessEnv = {
  XDG_CURRENT_DESKTOP: 'GNOME',
  XDG_SESSION_TYPE: 'wayland',
  WAYLAND_DISPLAY: 'wayland-0',
  LIBGL_ALWAYS_SOFTWARE: '1',
}

/** The shell, with the extension that this user has allowed before they signed in. */
export function startShell(start: (program: string, args: string[]) => ChildProcess, env: NodeJS.ProcessEnv) {
  const dataHome = join(env.HOME!, '.local/share')
  mkdirSync(dataHome, { recursive: true })
  const [version = ''] = /\d+/.exec(execFileSync('gnome-shell', ['--version'], { encoding: 'utf8' })) ?? []
  const extension = createGnomeExtension({ forms, dataHome, application: forms })
  extension.install(extension.findForm(version)!)
  const set = (schema: string, key: string, value: string) =>
    execFileSync('gsettings', ['set', schema, key, value], { env })
  set('org.gnome.shell', 'enabled-extensions', `['${GNOME_EXTENSION}']`)
  // It begins with a window that welcomes people.
  set('org.gnome.shell', 'welcome-dialog-last-shown-version', '99')
  const display = env.WAYLAND_DISPLAY!
  return start('gnome-shell', [
    ...['--wayland', '--headless', '--wayland-display', display],
    ...['--virtual-monitor', '1280x800'],
  ])
}

/** Where programs for X11 go, by the command of the server that the shell has started for them. */
export function readServer(command: string): NodeJS.ProcessEnv | null {
  const [, DISPLAY] = /^\S*Xwayland (:\d+)/.exec(command) ?? []
  const [, XAUTHORITY] = / -auth (\S+)/.exec(command) ?? []
  return DISPLAY ? { DISPLAY, XAUTHORITY } : null
}
