import { useHistoryAutoDelete } from '../history/auto-delete'
import { useSyncUserShortcuts, useSyncUserTimezone } from './account-settings'
import { useTranscriptionHistoryHydrate } from './history-hydrate'
import { usePrefetchOnStartup } from './prefetch'
import { useAppPackagesSync } from './style-usage/sync'

interface BackgroundProps {
  /** Nothing of the user before is left on this device. */
  isDeviceReady: boolean
}

/** What keeps this device in step with the account, whatever the window shows. */
export function Background({ isDeviceReady }: BackgroundProps) {
  usePrefetchOnStartup()
  return isDeviceReady ? <Synchronisation /> : null
}

function Synchronisation() {
  useTranscriptionHistoryHydrate()
  useAppPackagesSync()
  useSyncUserShortcuts()
  useSyncUserTimezone()
  useHistoryAutoDelete()
  return null
}
