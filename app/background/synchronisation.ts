import { useHistoryAutoDelete } from '../history/auto-delete'
import { useSyncUserShortcuts, useSyncUserTimezone } from './account-settings'
import { useTranscriptionHistoryHydrate } from './history-hydrate'
import { useAppPackagesSync } from './style-usage/sync'

/** What keeps this device in step with the account, whatever the window shows. */
export function Synchronisation() {
  useTranscriptionHistoryHydrate()
  useAppPackagesSync()
  useSyncUserShortcuts()
  useSyncUserTimezone()
  useHistoryAutoDelete()
  return null
}
