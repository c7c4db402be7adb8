import { chmodSync, existsSync, mkdirSync, readdirSync, renameSync } from 'node:fs'
import { join } from 'node:path'
import type { App } from '../../platform'

const USER_DATA_DIR_NAME = 'Wembrix'
const LEGACY_USER_DATA_DIR_NAMES = ['wembrix-ai']

/** Moves the folder of an earlier version to its present name, unless there is one already. */
function migrateLegacyUserDataPath(desiredPath: string, appDataPath: string): void {
  if (existsSync(desiredPath)) return
  for (const name of LEGACY_USER_DATA_DIR_NAMES) {
    const legacyPath = join(appDataPath, name)
    if (!existsSync(legacyPath)) continue
    try {
      return renameSync(legacyPath, desiredPath)
    } catch {
      // The next name may do; else a fresh folder is begun and this one stays.
    }
  }
}

/** What somebody says is nobody else's business, and earlier versions let every user of the computer read it. */
function closeToOthers(folder: string): void {
  try {
    chmodSync(folder, 0o700)
    for (const entry of readdirSync(folder, { withFileTypes: true }))
      if (entry.isFile()) chmodSync(join(folder, entry.name), 0o600)
  } catch {
    // Some disks know no rights, and some can't be written to.
  }
}

/** The folder that holds every file of the core. It exists when the first call returns. */
export function createUserData(app: Pick<App, 'appDataPath' | 'setUserDataPath'>, env = process.env) {
  let configuredPath: string | null = null

  return function ensureUserDataPath(): string {
    if (configuredPath) return configuredPath
    const override = env.E2E_USER_DATA_DIR
    const path = override || join(app.appDataPath, USER_DATA_DIR_NAME)
    if (!override) migrateLegacyUserDataPath(path, app.appDataPath)
    mkdirSync(path, { recursive: true })
    closeToOthers(path)
    app.setUserDataPath(path)
    configuredPath = path
    return path
  }
}
