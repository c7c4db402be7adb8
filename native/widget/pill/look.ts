// Which of its few forms the pill takes.

import type { Snapshot } from '../state/snapshot'

export type PillLook =
  /** Not there at all. */
  | 'hidden'
  /** A sliver at the very edge. */
  | 'peek'
  /** Just the mark. */
  | 'rest'
  /** The mark and the style, for a hand that comes near. */
  | 'open'
  | 'recording'
  | 'processing'

interface Surroundings {
  hovered: boolean
  /** A card, a toast, a banner, a menu or the tour points at the pill. */
  attention: boolean
}

export function pillLook(state: Snapshot, { hovered, attention }: Surroundings): PillLook {
  if (state.phase === 'recording') return state.isProcessing ? 'processing' : 'recording'
  if (hovered) return 'open'
  if (attention) return 'rest'
  switch (state.widgetVisibilityMode) {
    case 'active_only':
      return 'hidden'
    case 'edge_peek':
      return 'peek'
    default:
      return 'rest'
  }
}
