// During the product tour the screen goes dark around the pill and around the window that tells the story.

import type { ToWidget } from '../../../main/desktop/widget/messages'
import { radii } from '../../../shared/design/tokens'
import type { Box } from '../ui/paint'
import type { Stack } from '../ui/stack'
import { lettersFor } from '../ui/text-size'
import { createToast } from '../ui/toast'
import { showShade } from './shade'

const HALO = 7
/** No larger letters make it wider: it would cover the sentence that somebody is to read aloud. */
const TIP_CHARACTERS = 30

type Highlight = ToWidget['tour-highlight']

interface Deps {
  stack: Stack
  pill(): Box
  /** The window in front, which stays bright. */
  story(): Box | null
  /** Brings the widget's own windows above the shade. */
  raise(): void
  nameKey(label: string): string
}

export function createTour({ stack, pill, story, raise, nameKey }: Deps) {
  let brighten: (() => void) | null = null
  const tip = createToast({ stack, characters: lettersFor(TIP_CHARACTERS), at: 'first' })

  function tipFor({ shortcut, selectionAction }: Highlight): string | null {
    if (selectionAction === 'polish') return 'Rest the mouse on the spark beside your text, then polish it.'
    if (!shortcut) return null
    const hold = `Hold ${nameKey(shortcut)} and`
    return selectionAction === 'voice'
      ? `${hold} say what should change.`
      : `${hold} speak. Let go when you are done.`
  }

  function update(highlight: Highlight): void {
    const { active } = highlight
    if (active && !brighten) {
      brighten = showShade(brightPlaces)
      raise()
    }
    if (!active) {
      brighten?.()
      brighten = null
    }
    tip.show(active ? tipFor(highlight) : null)
  }

  function brightPlaces() {
    const { x, y, width, height } = pill()
    const halo = { x: x - HALO, y: y - HALO, width: width + 2 * HALO, height: height + 2 * HALO }
    const window = story()
    return [{ ...halo, radius: radii.pill }, ...(window ? [{ ...window, radius: radii.small }] : [])]
  }

  return { update, isActive: () => brighten !== null }
}
