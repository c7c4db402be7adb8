import { isLikelyOfflineError, OFFLINE_ERROR_MESSAGE } from '../../api/errors'
import { notifyOffline } from '../../api/offline-notice'

const UNEXPECTED = 'Unexpected error occurred.'
const KEYCHAIN =
  'macOS Keychain access is required to save your session. When prompted, choose "Always Allow" and try again.'
/** Words in the errors of a keychain that is missing or was refused. */
const KEYCHAIN_SIGNS = ['keychain', 'safestorage', 'user interaction', 'cancel', 'denied']

export function formatAuthErrorMessage(error: unknown): string {
  if (isLikelyOfflineError(error)) {
    notifyOffline()
    return OFFLINE_ERROR_MESSAGE
  }
  const message = (error instanceof Error && error.message.trim()) || UNEXPECTED
  const lower = message.toLowerCase()
  return KEYCHAIN_SIGNS.some((sign) => lower.includes(sign)) ? KEYCHAIN : message
}
