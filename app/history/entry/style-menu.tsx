/*
 * Shows the current style of a take as a button, and loads the menu behind it separately. Until
 * useOpener reports use, a plain button stands in; then the real menu takes its place with the
 * same look. findNewStyles works out beforehand which styles are left to offer.
 */
import { ChevronDown } from 'lucide-react'
import type { ToneListItem } from '../../../shared/tones/catalogue'
import { deferred } from '../../components/deferred'
import { useOpener } from '../../components/ui/opener'
import { Spinner } from '../../components/ui/spinner'
import { type Variant, variantLabel } from './shown-text'
import type { StyleMenuProps } from './style-menu-props'

const StyleMenuWithList = deferred(async () => (await import('./style-menu-with-list')).StyleMenuWithList)

const normal = (label: string): string => label.trim().toLowerCase()

export function findNewStyles(toneOptions: ToneListItem[], variants: Variant[]): ToneListItem[] {
  // Compares labels and not ids, without regard to case or outer spaces. A variant named "local"
  // is labelled Auto, so an option called "auto" is left out.
  const used = new Set(variants.map((variant) => normal(variantLabel(variant))))
  return toneOptions.filter(({ label }) => !used.has(normal(label)))
}

export function StyleMenu(props: StyleMenuProps) {
  const { variants, selectedIndex, isReprocessing } = props
  const { isUsed, button, standIn } = useOpener(StyleMenuWithList.load)
  // Undefined when the take has no variants, and the button then reads "Tone".
  const selected = variants[selectedIndex]
  const shown = isReprocessing ? 'Reprocessing…' : selected ? variantLabel(selected) : 'Tone'
  const look = {
    'aria-disabled': isReprocessing,
    'aria-label': `Style: ${shown}`,
    className:
      'flex h-6 min-w-0 items-center gap-1 rounded-pill px-2.5 text-caption font-medium text-ink-soft transition-colors hover:bg-ink/5 hover:text-ink data-[state=open]:bg-ink/5 data-[state=open]:text-ink',
    children: (
      <>
        {isReprocessing && <Spinner className="size-3" />}
        <span className="truncate">{shown}</span>
        {!isReprocessing && <ChevronDown className="size-3 shrink-0" aria-hidden />}
      </>
    ),
  }
  if (isUsed) return <StyleMenuWithList {...props} button={{ ...look, ref: button }} />
  return <button type="button" aria-haspopup="menu" aria-expanded={false} {...look} {...standIn} />
}
