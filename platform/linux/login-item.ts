import { existsSync, rmSync } from 'node:fs'
import type { LoginItem } from '../system'
import { writeDesktopEntry } from './desktop-entry'

const OPENED_AT_LOGIN = 'WEMBRIX_OPENED_AT_LOGIN'

interface LoginItemOptions {
  /** The entry that the session starts when the user logs in. */
  file: string
  name: () => string
  command: string[]
  env: NodeJS.ProcessEnv
}

export function createLoginItem({ file, name, command, env }: LoginItemOptions): LoginItem {
  const openedAtLogin = env[OPENED_AT_LOGIN] === '1'
  // Programs that the application starts, and its own next start, were not opened at login.
  delete env[OPENED_AT_LOGIN]

  return {
    get: () => ({ openAtLogin: existsSync(file), openedAtLogin }),
    set({ openAtLogin }) {
      if (!openAtLogin) return rmSync(file, { force: true })
      writeDesktopEntry(file, {
        name: name(),
        command: ['env', `${OPENED_AT_LOGIN}=1`, ...command],
        listed: true,
      })
    },
  }
}
