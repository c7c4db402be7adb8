/*
 * Copies a share link for a style to the clipboard, asking the server for one only when this
 * window has none for the style's current state. A click goes through the cache, the request if
 * needed, the clipboard and then the toast. The check mark shows for a short time after a
 * successful copy.
 */
import { Check, Share2 } from 'lucide-react'
import { useEffect, useRef, useState } from 'react'
import type { ToneWithApps } from '../../../../shared/tones/catalogue'
import { useAnalytics } from '../../../analytics/use-analytics'
import { copyText } from '../../../api/clipboard'
import { toUserMessage } from '../../../api/errors'
import { useShareTone } from '../../../api/tones/hooks'
import { Button } from '../../../components/ui/button'
import { IconButton } from '../../../components/ui/icon-button'
import { Spinner } from '../../../components/ui/spinner'
import { showErrorToast, showSuccessToast } from '../../../components/ui/toasts'
import { Tooltip } from '../../../components/ui/tooltip'

const COPIED_MS = 2000

type SharedTone = Pick<ToneWithApps, 'uid' | 'label' | 'source' | 'updatedAt'>

/** The links that this window has made. An edited style gets a link of its own. */
const shareUrlCache = new Map<string, string>()
/**
 * A new updatedAt gives a new key, so the old link is no longer found after an edit. A style "a1"
 * without a time has the key "a1:".
 */
const shareCacheKey = ({ uid, updatedAt }: SharedTone): string => `${uid}:${updatedAt ?? ''}`

interface ShareStyleButtonProps {
  tone: SharedTone
  variant?: 'icon' | 'full'
  disabled?: boolean
}

export function ShareStyleButton({ tone, variant = 'icon', disabled }: ShareStyleButtonProps) {
  const { capture } = useAnalytics()
  const { mutateAsync: share, isPending } = useShareTone()
  // A count is kept instead of a flag, so that a second copy restarts the timer: going from 1 to 2
  // runs the effect again and the check mark stays its full time.
  const [copies, setCopies] = useState(0)
  // A ref changes at once, so a second click before the next render is stopped too. It also covers
  // the copying, when the request is no longer pending.
  const isSharing = useRef(false)
  const isCopied = copies > 0

  useEffect(() => {
    if (copies === 0) return
    const timer = setTimeout(() => setCopies(0), COPIED_MS)
    return () => clearTimeout(timer)
  }, [copies])

  async function copyLink(): Promise<void> {
    if (isSharing.current) return
    isSharing.current = true
    const key = shareCacheKey(tone)
    const known = shareUrlCache.get(key)
    try {
      const link = known ? null : await share(tone.uid)
      // The link is stored before it is copied, so if the clipboard fails, the next click reuses
      // it instead of making another.
      if (link) shareUrlCache.set(key, link.shareUrl)
      await copyText(known ?? link!.shareUrl)
      setCopies((count) => count + 1)
      showSuccessToast('Share link copied - anyone with it can add this style to their Wembrix.')
      // A link from the cache leaves this null, so copying it again is not counted as a new one.
      if (link)
        capture('style_share_link_created', {
          tone_uid: tone.uid,
          share_id: link.shareId,
          source: tone.source,
        })
    } catch (error) {
      showErrorToast(toUserMessage(error, 'Could not create a share link for this style.'))
    } finally {
      isSharing.current = false
    }
  }

  const Icon = isCopied ? Check : isPending ? Spinner : Share2
  const icon = <Icon className="size-4" aria-hidden />
  // While the link is being made, the button is not disabled outright: it would lose the keyboard.
  const rest = { disabled, 'aria-disabled': isPending, onClick: () => void copyLink() }
  if (variant === 'full') {
    return (
      <Button look="secondary" {...rest}>
        {icon}
        {isCopied ? 'Link copied' : 'Share'}
      </Button>
    )
  }
  return (
    <Tooltip text={isCopied ? 'Link copied' : 'Share style'}>
      <IconButton label={`Copy a share link for ${tone.label}`} {...rest}>
        {icon}
      </IconButton>
    </Tooltip>
  )
}
