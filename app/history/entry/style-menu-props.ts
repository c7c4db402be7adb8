import type { ToneListItem } from '../../../shared/tones/catalogue'
import type { Variant } from './shown-text'

export interface StyleMenuProps {
  variants: Variant[]
  selectedIndex: number
  /** The styles in which the take was not written yet. */
  newStyles: ToneListItem[]
  isReprocessing: boolean
  onVariant(index: number): void
  onNewStyle(toneId: string): void
}
