/*
 * Draws the full style menu: the texts a take already has, then the styles it can still be
 * rewritten in. Both kinds sit in one radio group, so each value carries a prefix that tells them
 * apart, and choose sends the pick to onVariant or onNewStyle. The selection itself belongs to the
 * caller; only whether the menu is open is kept here.
 */
import { Check } from 'lucide-react'
import { DropdownMenu as Kit } from 'radix-ui'
import { type ComponentProps, type ReactNode, useState } from 'react'
import { variantLabel } from './shown-text'
import type { StyleMenuProps } from './style-menu-props'

interface StyleMenuWithListProps extends StyleMenuProps {
  /**
   * Spread onto the trigger before its own onClick, so an onClick passed in here would have no
   * effect.
   */
  button: ComponentProps<typeof Kit.Trigger>
}

/**
 * The check mark appears only on the item whose value equals that of the group. That value starts
 * with "existing:", so a style not yet written is never marked.
 */
function Option({ value, children }: { value: string; children: ReactNode }) {
  return (
    <Kit.RadioItem
      value={value}
      className="flex min-h-8 cursor-pointer items-center gap-2.5 rounded-small px-2.5 py-1.5 outline-none data-highlighted:bg-accent-soft/60 data-[state=checked]:font-medium"
    >
      <span className="min-w-0 flex-1 truncate">{children}</span>
      <Kit.ItemIndicator>
        <Check className="size-4 text-accent-strong" aria-hidden />
      </Kit.ItemIndicator>
    </Kit.RadioItem>
  )
}

export function StyleMenuWithList(props: StyleMenuWithListProps) {
  const { variants, selectedIndex, newStyles, isReprocessing, onVariant, onNewStyle, button } = props
  const [isOpen, setOpen] = useState(false)

  /** The menu stays closed while the take is rewritten, but its button keeps the keyboard. */
  const open = (wanted: boolean) => setOpen(wanted && !isReprocessing)

  function choose(value: string): void {
    // Splits at the first colon only, as the group takes in all the rest: "new:a:b" gives "new"
    // and "a:b", so an id may contain colons. The s flag lets the rest span line breaks.
    const [kind, rest = ''] = value.split(/:(.*)/s)
    // For a written text the rest is its position in variants: "existing:2" calls onVariant(2).
    if (kind === 'existing') onVariant(Number(rest))
    else onNewStyle(rest)
  }

  return (
    <Kit.Root open={isOpen} onOpenChange={open}>
      {/* Assistive programs press the button without a pointer, which the library would not notice. */}
      <Kit.Trigger {...button} onClick={({ detail }) => detail === 0 && open(true)} />
      <Kit.Portal>
        <Kit.Content
          align="start"
          sideOffset={6}
          collisionPadding={12}
          className="z-60 max-h-[min(320px,var(--radix-dropdown-menu-content-available-height))] max-w-72 min-w-44 animate-appear overflow-y-auto rounded-card border border-line bg-card p-1.5 shadow-xl shadow-ink-strong/10 outline-none [--appear-duration:120ms]"
        >
          <Kit.RadioGroup aria-label="Style" value={`existing:${selectedIndex}`} onValueChange={choose}>
            {variants.map((variant, index) => (
              <Option key={`${variant.createdAt} ${variant.toneName}`} value={`existing:${index}`}>
                {variantLabel(variant)}
              </Option>
            ))}
            {variants.length > 0 && newStyles.length > 0 && (
              <Kit.Separator className="mx-2.5 my-1.5 h-px bg-line" />
            )}
            {newStyles.length > 0 && (
              <Kit.Label className="px-2.5 pt-1 pb-0.5 text-caption text-ink-soft">Rewrite in</Kit.Label>
            )}
            {newStyles.map(({ id, label }) => (
              <Option key={id} value={`new:${id}`}>
                {label}
              </Option>
            ))}
          </Kit.RadioGroup>
        </Kit.Content>
      </Kit.Portal>
    </Kit.Root>
  )
}
