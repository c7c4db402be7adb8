/*
 * Draws one social link as a pill with a small remove button on its corner. The button sits beside
 * the anchor, not in it, so a click on it doesn't follow the link. Removing is left to the parent
 * through onRemove.
 */
import { X } from 'lucide-react'
import { Tooltip } from '../../../../components/ui/tooltip'
import { PlatformBadge } from './platform-badge'
import { openableUrl, PLATFORM_META, type SocialLink } from './social-links'

interface SocialLinkBadgeProps extends SocialLink {
  onRemove(): void
}

/**
 * A link that opens the profile in the browser. The button that removes it shows when somebody points at the badge or
 * reaches it by keyboard.
 */
export function SocialLinkBadge({ platform, url, onRemove }: SocialLinkBadgeProps) {
  // The label names both the link and its remove button, and the tooltip shows the address as it
  // was given. The button is only transparent, not taken out, or the keyboard could not reach it.
  const { label } = PLATFORM_META[platform]
  return (
    <span className="group relative inline-flex h-9 items-center rounded-pill border border-line-strong bg-card transition-colors hover:border-ink-faint">
      <Tooltip text={url}>
        <a
          href={openableUrl(url)}
          target="_blank"
          rel="noopener noreferrer"
          draggable={false}
          className="flex h-full items-center gap-2 rounded-pill pr-3.5 pl-2 font-medium text-ink-strong"
        >
          <PlatformBadge platform={platform} />
          {label}
        </a>
      </Tooltip>
      <button
        type="button"
        aria-label={`Remove ${label}`}
        onClick={onRemove}
        className="absolute -top-1.5 -right-1.5 grid size-5 place-items-center rounded-full bg-ink text-white opacity-0 shadow-sm transition-opacity group-hover:opacity-100 focus-visible:opacity-100"
      >
        <X className="size-3" aria-hidden />
      </button>
    </span>
  )
}
