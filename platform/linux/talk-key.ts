// How far the talk key reaches. X11 shows every key to every program. On Wayland a program sees those that are meant for
// programs of X11, and the others only where the desktop itself lets it.

import { readFileSync } from 'node:fs'
import { join } from 'node:path'
import type { ShellExtension } from '../hosted/protocol'
import type { TalkKeyReach } from '../system'
import type { createGnomeExtension } from './gnome-extension'

interface TalkKeyDeps {
  env: NodeJS.ProcessEnv
  /** The user's folder for the settings of programs. */
  configHome: string
  extension: ReturnType<typeof createGnomeExtension>
}

export type TalkKey = ReturnType<typeof createTalkKey>

export function createTalkKey({ env, configHome, extension }: TalkKeyDeps) {
  const isOnKde = env.XDG_CURRENT_DESKTOP?.split(':').includes('KDE')
  /** Null where GNOME's shell doesn't run, or hasn't said anything yet. */
  let shell: ShellExtension | null = null
  let form: ReturnType<typeof extension.findForm> = null

  /** What programs of X11 hear there while a native one is in front. */
  function readKdeSetting(): string | undefined {
    try {
      const settings = readFileSync(join(configHome, 'kwinrc'), 'utf8')
      return /^\[Xwayland\]$[^[]*^XwaylandEavesdrops=(.+)$/m.exec(settings)?.[1]
    } catch {
      // Nobody has changed a setting there yet.
    }
  }

  function reachOnKde(): TalkKeyReach {
    const setting = readKdeSetting()
    // Since version 6 they hear all keys that write nothing, unless the user forbids it.
    const isHeard = Number(env.KDE_SESSION_VERSION) >= 6 ? setting !== 'None' : setting === 'All'
    return isHeard ? 'everywhere' : 'kde-setting'
  }

  function reachOnGnome({ isOn, isRunning, hasFailed, areAllOff }: ShellExtension): TalkKeyReach {
    if (isRunning) return 'everywhere'
    if (hasFailed || !form) return 'some-programs'
    if (areAllOff) return 'extensions-off'
    return isOn && extension.isInstalled() ? 'next-sign-in' : 'allowable'
  }

  return {
    reach(): TalkKeyReach {
      if (!env.WAYLAND_DISPLAY) return 'everywhere'
      if (isOnKde) return reachOnKde()
      return shell ? reachOnGnome(shell) : 'some-programs'
    },
    /** Another release of the application, or of GNOME, may need another extension. */
    hear(told: ShellExtension): void {
      shell = told
      form = extension.findForm(told.version)
      if (form && told.isOn && extension.isInstalled()) extension.install(form)
    },
    /** Puts the extension where the shell finds it, which must then be told; false where there is nothing to allow. */
    allow(): boolean {
      if (!shell || !form || reachOnGnome(shell) !== 'allowable') return false
      extension.install(form)
      return true
    },
  }
}
