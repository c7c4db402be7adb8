import { Check, ChevronDown } from 'lucide-react'
import { DropdownMenu as Kit } from 'radix-ui'
import { type ReactNode, useState } from 'react'
import type { ToneListItem } from '../../../shared/tones/catalogue'
import { Spinner } from '../../components/ui/spinner'
import { type Variant, variantLabel } from './shown-text'

interface StyleMenuProps {
  variants: Variant[]
  selectedIndex: number
  /** Styles that the take was not written in yet. */
  newStyles: ToneListItem[]
  isReprocessing: boolean
  onVariant(index: number): void
  onNewStyle(toneId: string): void
}

const normal = (label: string): string => label.trim().toLowerCase()

export function findNewStyles(toneOptions: ToneListItem[], variants: Variant[]): ToneListItem[] {
  const used = new Set(variants.map((variant) => normal(variantLabel(variant))))
  return toneOptions.filter(({ label }) => !used.has(normal(label)))
}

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

export function StyleMenu(props: StyleMenuProps) {
  const { variants, selectedIndex, newStyles, isReprocessing, onVariant, onNewStyle } = props
  const [isOpen, setOpen] = useState(false)
  const selected = variants[selectedIndex]
  const shown = isReprocessing ? 'Reprocessing…' : selected ? variantLabel(selected) : 'Tone'

  /** It stays shut while the take is rewritten, but keeps the keyboard. */
  const open = (wanted: boolean) => setOpen(wanted && !isReprocessing)

  function choose(value: string): void {
    const [kind, rest = ''] = value.split(/:(.*)/s)
    if (kind === 'existing') onVariant(Number(rest))
    else onNewStyle(rest)
  }

  return (
    <Kit.Root open={isOpen} onOpenChange={open}>
      <Kit.Trigger
        // Assistive programs press it without a pointer.
        onClick={({ detail }) => detail === 0 && open(true)}
        aria-disabled={isReprocessing}
        aria-label={`Style: ${shown}`}
        className="flex h-6 min-w-0 items-center gap-1 rounded-pill px-2.5 text-caption font-medium text-ink-soft transition-colors hover:bg-ink/5 hover:text-ink data-[state=open]:bg-ink/5 data-[state=open]:text-ink"
      >
        {isReprocessing && <Spinner className="size-3" />}
        <span className="truncate">{shown}</span>
        {!isReprocessing && <ChevronDown className="size-3 shrink-0" aria-hidden />}
      </Kit.Trigger>
      <Kit.Portal>
        <Kit.Content
          align="start"
          sideOffset={6}
          collisionPadding={12}
          className="z-60 max-h-[min(320px,var(--radix-dropdown-menu-content-available-height))] max-w-72 min-w-44 animate-appear overflow-y-auto rounded-card border border-line bg-card p-1.5 shadow-xl shadow-ink-strong/10 outline-none [--appear-duration:120ms]"
        >
          <Kit.RadioGroup value={`existing:${selectedIndex}`} onValueChange={choose}>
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
