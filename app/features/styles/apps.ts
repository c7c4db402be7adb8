import type { DeviceInstalledApp } from '../../../main/ipc/schemas'
import { MINUTE_MS } from '../../../shared/durations'
import type { ToneWithApps } from '../../../shared/tones/catalogue'
import { installedApps as everywhere } from '../../api/apps/installed'

const FRESH_MS = 5 * MINUTE_MS
const MAX_AVATARS = 5

/** The key by which the styles' pages know an application. */
export const appKey = ({ platform, packageId }: { platform: string; packageId: string }): string =>
  `${platform}:${packageId}`

export const storedAppKeys = (tone: ToneWithApps): string[] => tone.apps.map(appKey)

/**
 * The list is read again soon, so that a new program shows up. It is kept for the life of the window, icons and all.
 */
export const installedApps = { ...everywhere, staleTime: FRESH_MS, gcTime: Infinity }

/** The applications of a style that get an icon, and how many more it has. */
export function getToneAvatarEntries(keys: readonly string[], installed: readonly DeviceInstalledApp[]) {
  const wanted = new Set(keys)
  const shown = installed.filter((app) => wanted.has(appKey(app))).slice(0, MAX_AVATARS)
  return { shown, overflow: wanted.size - shown.length }
}
