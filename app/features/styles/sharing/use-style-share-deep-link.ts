/*
 * Takes share links from two sources, those opened while the window listens and one that was
 * parked earlier, and imports them through the same queue. The first effect only records an id;
 * the second starts the import once the hook is enabled. The outcome is told in a toast and to the
 * analytics.
 */
import { useEffect, useRef, useState } from 'react'
import { useAnalytics } from '../../../analytics/use-analytics'
import { toUserMessage } from '../../../api/errors'
import { useCreateToneFromShare } from '../../../api/tones/hooks'
import { showErrorToast, showInfoToast, showSuccessToast } from '../../../components/ui/toasts'
import { navigationEventFor } from '../../../navigation/navigation'

/** Adds the style of a share link that was opened, once there is somebody to add it for. */
export function useStyleShareDeepLink({ enabled }: { enabled: boolean }): void {
  const { capture } = useAnalytics()
  const { mutateAsync: importStyle } = useCreateToneFromShare()
  // There is room for one id, so a link that arrives while another still waits replaces it.
  const [pendingId, setPendingId] = useState<string | null>(null)
  /**
   * The links that have been followed. One that failed is not among them: whoever opens it again wants it tried again.
   */
  const handledIds = useRef(new Set<string>())

  useEffect(() => {
    const queue = (shareId: string | null) => {
      if (shareId && !handledIds.current.has(shareId)) setPendingId(shareId)
    }
    const unsubscribe = window.conveyor.app.onStyleShareDeepLink(({ shareId }) => queue(shareId))
    void window.conveyor.app.consumePendingStyleShare().then(queue, () => {})
    return unsubscribe
  }, [])

  useEffect(() => {
    if (!enabled || !pendingId) return
    const shareId = pendingId
    // The id is marked before the request starts, so opening the same link again during the import
    // does not add the style twice.
    handledIds.current.add(shareId)
    // This runs the effect again, which then stops at the empty id. The effect has no cleanup, so
    // the import under way is not disturbed.
    setPendingId(null)
    const about = { id: `style-share ${shareId}` }
    showInfoToast('Adding the shared style…', about)
    importStyle(shareId).then(
      ({ uid, label, sharedByName }) => {
        // The page with the styles is asked for only after success; a failed link leaves people
        // where they are.
        window.dispatchEvent(new Event(navigationEventFor('styles')))
        showSuccessToast(
          sharedByName ? `Added "${label}", shared by ${sharedByName}.` : `"${label}" added to your styles.`,
          about,
        )
        capture('style_share_link_installed', { share_id: shareId, tone_uid: uid })
      },
      (error) => {
        handledIds.current.delete(shareId)
        showErrorToast(toUserMessage(error, 'That share link could not be opened.'), about)
        capture('style_share_link_failed', { share_id: shareId, reason: toUserMessage(error, 'unknown') })
      },
    )
  }, [enabled, pendingId, importStyle, capture])
}
