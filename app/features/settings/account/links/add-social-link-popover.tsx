import { type FormEvent, type RefObject, useState } from 'react'
import { Button } from '../../../../components/ui/button'
import { TextField } from '../../../../components/ui/field'
import { showErrorToast } from '../../../../components/ui/toasts'
import { PlatformBadge } from './platform-badge'
import {
  normalizeSocialUrl,
  PLATFORM_EXAMPLES,
  PLATFORM_META,
  type SocialPlatform,
  validateSocialUrl,
} from './social-links'

interface AddSocialLinkPopoverProps {
  /** The platforms for which there is no link yet; there is at least one. */
  platforms: readonly SocialPlatform[]
  /** The field for the address, so that the popover can give it the keyboard. */
  field: RefObject<HTMLInputElement | null>
  onAdd(platform: SocialPlatform, url: string): void
  onClose(): void
}

/** The content of the popover that adds a link. */
export function AddSocialLinkPopover({ platforms, field, onAdd, onClose }: AddSocialLinkPopoverProps) {
  const [platform, setPlatform] = useState(platforms[0]!)
  const [address, setAddress] = useState('')

  function add(event: FormEvent): void {
    event.preventDefault()
    // The event would go on to the form around this one, and submit it, too.
    event.stopPropagation()
    if (!address.trim()) return
    const problem = validateSocialUrl(platform, address)
    if (problem) showErrorToast(problem)
    else onAdd(platform, normalizeSocialUrl(address))
  }

  return (
    <form onSubmit={add} className="w-80 space-y-3">
      <fieldset className="flex gap-1.5">
        <legend className="sr-only">Platform</legend>
        {platforms.map((each) => (
          <label
            key={each}
            className="flex h-8 items-center gap-2 rounded-pill border border-line-strong pr-3 pl-1.5 text-caption font-medium transition-colors hover:border-ink-faint has-checked:border-accent-strong has-checked:bg-accent-soft/40 has-focus-visible:ring-3 has-focus-visible:ring-accent-soft"
          >
            <input
              type="radio"
              name="platform"
              value={each}
              checked={each === platform}
              onChange={() => setPlatform(each)}
              className="sr-only"
            />
            <PlatformBadge platform={each} />
            {PLATFORM_META[each].label}
          </label>
        ))}
      </fieldset>
      <TextField
        ref={field}
        aria-label="Address of your profile"
        placeholder={PLATFORM_EXAMPLES[platform]}
        maxLength={255}
        value={address}
        onChange={({ target }) => setAddress(target.value)}
      />
      <div className="flex justify-end gap-2">
        <Button look="ghost" size="small" onClick={onClose}>
          Cancel
        </Button>
        <Button type="submit" size="small" disabled={!address.trim()}>
          Add
        </Button>
      </div>
    </form>
  )
}
