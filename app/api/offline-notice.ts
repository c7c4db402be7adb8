import { showErrorToast } from '../components/ui/toasts'
import { getOfflineMessage } from './errors'

const OFFLINE_QUIET_MS = 5000
let lastOfflineToastAt = 0

/** Says that there is no connection, once for the many requests that fail together. */
export function notifyOffline(): void {
  // The clock may have been set back since.
  if (Math.abs(Date.now() - lastOfflineToastAt) < OFFLINE_QUIET_MS) return
  lastOfflineToastAt = Date.now()
  showErrorToast(getOfflineMessage())
}
