import { existsSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import type { Platform } from '../../platform'

const MARKER_FILE = 'launch-at-login-default-v1.json'

export function createLaunchAtLogin(
  { app, can, loginItem }: Pick<Platform, 'app' | 'can' | 'loginItem'>,
  ensureUserDataPath: () => string,
) {
  // A checkout must not end up among the programs that start with the computer.
  const supported = can.loginItem && app.isPackaged

  function read(field: 'openAtLogin' | 'openedAtLogin'): boolean {
    try {
      return supported && loginItem.get()[field]
    } catch {
      return false
    }
  }
  const getLaunchAtLogin = () => read('openAtLogin')

  /** Answers what the system says afterwards. */
  function setLaunchAtLogin(enabled: boolean): boolean {
    if (!supported) return false
    try {
      loginItem.set({ openAtLogin: enabled })
    } catch {
      // What the system says afterwards tells whether it worked.
    }
    return getLaunchAtLogin()
  }

  return {
    getLaunchAtLogin,
    setLaunchAtLogin,
    wasLaunchedAtLogin: () => read('openedAtLogin'),

    /** On by default, but only once: who turns it off keeps it off. */
    applyLaunchAtLoginDefault() {
      if (!supported) return
      const marker = join(ensureUserDataPath(), MARKER_FILE)
      if (existsSync(marker)) return
      setLaunchAtLogin(true)
      try {
        writeFileSync(marker, JSON.stringify({ applied: true }), { mode: 0o600 })
      } catch {
        // The next start applies it again.
      }
    },
  }
}
