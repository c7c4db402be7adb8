/*
 * Turns whatever a failed sign-in threw into a sentence to show. Being offline is looked for first
 * and also announced through the offline notice. After that a message with a keychain word becomes
 * the keychain advice, and others pass unchanged.
 */
import { getOfflineMessage, isLikelyOfflineError } from '../../api/errors'
import { notifyOffline } from '../../api/offline-notice'
import { THIS_COMPUTER } from '../../components/this-computer'

const UNEXPECTED = 'Unexpected error occurred.'
const KEYCHAIN =
  THIS_COMPUTER === 'Mac'
    ? 'macOS Keychain access is required to save your session. When prompted, choose "Always Allow" and try again.'
    : "Wembrix couldn't keep your session. Unlock your keychain and try again."
/** Words in the errors of a keychain that is missing or was refused. */
const KEYCHAIN_SIGNS = ['keychain', 'safestorage', 'user interaction', 'cancel', 'denied']

export function formatAuthErrorMessage(error: unknown): string {
  if (isLikelyOfflineError(error)) {
    notifyOffline()
    return getOfflineMessage()
  }
  // A blank message, or a thrown value that is no Error, gives the general text.
  const message = (error instanceof Error && error.message.trim()) || UNEXPECTED
  const lower = message.toLowerCase()
  return KEYCHAIN_SIGNS.some((sign) => lower.includes(sign)) ? KEYCHAIN : message
}
