// Which programs this device has, as the core lists them.

import { queryOptions, useQuery } from '@tanstack/react-query'
import type { DeviceInstalledApp } from '../../../main/ipc/schemas'
import { HOUR_MS } from '../../../shared/durations'

const installedAppsKeys = {
  all: ['installed-apps'] as const,
  list: ['installed-apps', 'list'] as const,
  packageIds: ['installed-apps', 'packageIds'] as const,
}
const options = { staleTime: HOUR_MS, gcTime: HOUR_MS }

/** The programs that people write in, with their icons. */
export const installedApps = queryOptions({
  ...options,
  queryKey: installedAppsKeys.list,
  async queryFn(): Promise<DeviceInstalledApp[]> {
    const apps = await window.conveyor.app.getInstalledApps?.()
    return Array.isArray(apps) ? apps : []
  },
})
export const useInstalledApps = () => useQuery(installedApps)

/** The ids of all programs on this device; null when the core can't tell. */
export const useInstalledPackageIds = () =>
  useQuery({
    ...options,
    queryKey: installedAppsKeys.packageIds,
    async queryFn(): Promise<string[] | null> {
      const ids = await window.conveyor.app.getInstalledPackageIds?.()
      return Array.isArray(ids) ? ids : null
    },
  })
