// Tells how to talk, to a hand that rests on the pill.

import { TAP_TOKEN_LABELS, type TapToken } from '../../../shared/hotkeys/vocabulary'
import type { Snapshot } from '../state/snapshot'
import { column, text } from '../ui/parts'
import type { Stack } from '../ui/stack'
import { createSurface, type Surface } from '../ui/surface'

const PATIENCE_MS = 550

/**
 * Holds at most one pending wait and one surface. Both show and hide begin by clearing them, so a
 * hint never appears after hide.
 */
export function createHint({ stack, nameKey }: { stack: Stack; nameKey(label: string): string }) {
  let surface: Surface | null = null
  let waiting: number | undefined

  function hide(): void {
    clearTimeout(waiting)
    if (surface) stack.remove(surface)
    surface = null
  }

  function show(state: Snapshot): void {
    // A repeated call takes down the hint that is up and starts the wait anew.
    hide()
    // The lines are built when the wait is over, but from the snapshot that show was given; a
    // hotkey changed later needs another show.
    waiting = setTimeout(() => {
      const key = nameKey(TAP_TOKEN_LABELS[state.pushToTalkHotKey as TapToken])
      const lines = [text(`Hold ${key} to talk`, 'caption light')]
      if (state.hotkeyLabel) lines.push(text(`${nameKey(state.hotkeyLabel)} to talk hands-free`, 'caption'))
      surface = createSurface({
        content: column(lines, 2),
        look: 'dark hint',
        padding: 10,
        onResize: stack.layout,
      })
      stack.add(surface, 'first')
    }, PATIENCE_MS)
  }

  return { show, hide }
}
