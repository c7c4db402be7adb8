// GNOME as most people have it, on Wayland, in place of the X server and the window manager of a virtual desktop.

import { type ChildProcess, execFileSync } from 'node:child_process'
import { chmodSync, mkdirSync, statSync } from 'node:fs'
import { join } from 'node:path'
import { setTimeout as sleep } from 'node:timers/promises'
import { createGnomeExtension } from '../platform/linux/gnome-extension'
import { GNOME_EXTENSION } from '../shared/gnome-extension'

/**
 * Up to version 43 the shell now and then stands still for ever when it starts a program. It does that three times in the
 * beginning.
 */
const LAST_PROGRAM = /^ibus-daemon .*--xim/
const ATTEMPTS = 3
const START_MS = 30_000

/** Where servers for X11 are found. The shell takes no folder that others can't write to, but makes one. */
const SOCKETS = '/tmp/.X11-unix'

const forms = join(import.meta.dirname, '../out/gnome-shell')

export const GNOME_ENV: NodeJS.ProcessEnv = {
  XDG_CURRENT_DESKTOP: 'GNOME',
  XDG_SESSION_TYPE: 'wayland',
  WAYLAND_DISPLAY: 'wayland-0',
  LIBGL_ALWAYS_SOFTWARE: '1',
}

interface Desktop {
  env: NodeJS.ProcessEnv
  start(program: string, args: string[]): ChildProcess
  programsOf(child: ChildProcess): { command: string }[]
}

/**
 * Starts the shell, with the extension that this user has allowed before they signed in. Resolves with where programs for X11
 * go.
 */
export async function startShell({ env, start, programsOf }: Desktop): Promise<NodeJS.ProcessEnv> {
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

  mkdirSync(SOCKETS, { recursive: true })
  // Somebody else's is right already.
  if (statSync(SOCKETS).uid === process.getuid?.()) chmodSync(SOCKETS, 0o1777)
  for (let attempt = 0; attempt < ATTEMPTS; attempt++) {
    const shell = start('gnome-shell', [
      ...['--wayland', '--headless', '--wayland-display', env.WAYLAND_DISPLAY!],
      ...['--virtual-monitor', '1280x800'],
    ])
    for (const end = Date.now() + START_MS; Date.now() < end; await sleep(100)) {
      const commands = programsOf(shell).map(({ command }) => command)
      const server = commands.map(readServer).find(Boolean)
      if (server && commands.some((command) => LAST_PROGRAM.test(command))) return server
    }
    process.kill(-shell.pid!, 'SIGKILL')
  }
  throw new Error(`GNOME's shell did not start in ${ATTEMPTS} attempts`)
}

/** By the command of the server that the shell has started for them. */
function readServer(command: string): NodeJS.ProcessEnv | null {
  const [, DISPLAY] = /^\S*Xwayland (:\d+)/.exec(command) ?? []
  const [, XAUTHORITY] = / -auth (\S+)/.exec(command) ?? []
  return DISPLAY ? { DISPLAY, XAUTHORITY } : null
}
