/*
 * Turns the updater's state and the time of the last check into the words shown in the about
 * section.
 */
import type { AutoUpdateState } from '../../../api/updates/auto-update'

export function getUpdateActionLabel(state: AutoUpdateState): string {
  switch (state.status) {
    case 'checking':
      return 'Checking for updates…'
    case 'available':
      return 'Update now'
    case 'downloading':
      // Rounded to whole percents, so 41.6 reads as 42%.
      return `Downloading update · ${Math.round(state.percent)}%`
    case 'downloaded':
      return 'Restart and update'
    case 'error':
      return "Couldn't update. Try again"
    case 'not-available':
      return 'Wembrix is up to date. Check again'
    default:
      return 'Check for updates'
  }
}

/** Tells when somebody last looked for updates; empty when the time can't be read. */
export function formatLastCheckedLabel(time: string | null): string {
  // The fallback matters for null, which `Date` would otherwise read as time zero and show as a
  // day in 1970.
  const date = new Date(time ?? '')
  if (Number.isNaN(date.getTime())) return ''
  return `Last checked ${date.toLocaleString(undefined, { dateStyle: 'medium', timeStyle: 'short' })}`
}
