/*
 * Shows a strip with a warning while the connection is gone, and nothing while it is there. Its
 * status role lets screen readers announce it.
 */
import { WifiOff } from 'lucide-react'
import { useIsOnline } from '../api/connectivity'

export function OfflineBanner() {
  if (useIsOnline()) return null
  return (
    <div
      role="status"
      className="no-drag-area flex w-full shrink-0 items-center justify-center gap-2 bg-ink px-4 py-2 text-caption font-medium text-paper"
    >
      <WifiOff className="size-3.5 shrink-0" aria-hidden />
      You're offline. Wembrix can't insert your words until you're back online.
    </div>
  )
}
