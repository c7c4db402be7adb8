// The card and the toast that the core puts below the pill.

import type { Verdict } from '../feedback/thumbs'
import type { Snapshot } from '../state/snapshot'
import type { Stack } from '../ui/stack'
import { createSurface, type Surface } from '../ui/surface'
import { createToast } from '../ui/toast'
import { type Card, cardOf } from './card'
import { buildPlainCard, type CardActions } from './plain-card'
import { buildReadyCard, type ReadyCard } from './ready-card'

const TOAST_CHARACTERS = 36

interface OverlayActions extends Omit<CardActions, 'close'> {
  chooseTone(toneId: string): void
  rate(verdict: Verdict): void
  /** The core has to know, or it would think that the card is still there. */
  cardClosed(text: string): void
}

interface Deps {
  stack: Stack
  actions: OverlayActions
  onChange(): void
}

/** The same for two cards that say the same, whatever styles they offer. */
const keyOf = (card: Card): string => JSON.stringify({ ...card, tones: undefined, activeToneId: undefined })

export function createOverlay({ stack, actions, onChange }: Deps) {
  let open: { card: Card; surface: Surface; refresh?: (card: ReadyCard) => void } | null = null
  let dismissal: number | undefined
  const toast = createToast({ stack, characters: TOAST_CHARACTERS, announced: true })

  /** To be called for messages that carry a card or a toast, and for no others: a card that was closed stays closed. */
  function update(state: Snapshot, refresh: boolean): void {
    const card = cardOf(state)
    showCard(card, state.pasteDismissAfterMs, refresh)
    toast.show(card ? null : state.toast)
    onChange()
  }

  function showCard(card: Card | null, dismissAfterMs: number | null, refresh: boolean): void {
    if (!card) return closeCard()
    const isSame = open && keyOf(open.card) === keyOf(card)
    // Also when only the style has changed, and not the text: the card must not go on naming the former one.
    if ((refresh || isSame) && open?.refresh && card.kind === 'ready') {
      open.card = card
      open.refresh(card)
      return
    }
    if (isSame) return
    closeCard()
    if (card.kind === 'ready') {
      const ready = buildReadyCard(card, { ...actions, close })
      const surface = createSurface({ content: ready.content, announced: true, onResize: stack.layout })
      open = { card, surface, refresh: ready.update }
    } else {
      const content = buildPlainCard(card, { ...actions, close })
      open = { card, surface: createSurface({ content, announced: true, onResize: stack.layout }) }
    }
    stack.add(open.surface)
    if (dismissAfterMs) dismissal = setTimeout(close, dismissAfterMs)
  }

  /** By hand, or as its time is over. */
  function close(): void {
    // It may have another text by now than it came up with: its style was changed.
    const title = open?.card.title
    closeCard()
    if (title) actions.cardClosed(title)
    onChange()
  }

  function closeCard(): void {
    clearTimeout(dismissal)
    if (open) stack.remove(open.surface)
    open = null
  }

  return { update, isShown: () => open !== null || toast.isShown() }
}
