import type { DeviceInstalledApp } from '../../../main/ipc/schemas'
import { MINUTE_MS } from '../../../shared/durations'
import type { ToneWithApps } from '../../../shared/tones/catalogue'
import { installedApps as everywhere } from '../../api/apps/installed'

const FRESH_MS = 5 * MINUTE_MS
const MAX_AVATARS = 5

/** Names an application everywhere on these pages. */
export const appKey = ({ platform, packageId }: { platform: string; packageId: string }): string =>
  `${platform}:${packageId}`

export const storedAppKeys = (tone: ToneWithApps): string[] => tone.apps.map(appKey)

/** A program that is new on this device soon shows up here. Kept for the life of the window, icons and all. */
export const installedApps = { ...everywhere, staleTime: FRESH_MS, gcTime: Infinity }

/** The applications to show of those that a style has, and how many more there are. */
export function getToneAvatarEntries(keys: readonly string[], installed: readonly DeviceInstalledApp[]) {
  const wanted = new Set(keys)
  const shown = installed.filter((app) => wanted.has(appKey(app))).slice(0, MAX_AVATARS)
  return { shown, overflow: wanted.size - shown.length }
}
