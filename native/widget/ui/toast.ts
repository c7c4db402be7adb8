// A few words on dark ground, in the column below the pill. One message takes the place of the one before.

import { note, row } from './parts'
import type { Stack } from './stack'
import { createSurface, type Surface } from './surface'

interface Deps {
  stack: Stack
  /** How long a line may get. */
  characters: number
  at?: 'first' | 'last'
  /** A screen reader reads the message out. */
  announced?: boolean
}

export function createToast({ stack, characters, at, announced }: Deps) {
  let shown: { message: string; surface: Surface } | null = null

  /** Null takes the message away. */
  function show(message: string | null): void {
    if (message === (shown?.message ?? null)) return
    if (shown) stack.remove(shown.surface)
    shown = null
    if (!message) return
    const content = row([note(message, 'body', characters)])
    const surface = createSurface({ content, look: 'dark', padding: 12, announced, onResize: stack.layout })
    shown = { message, surface }
    stack.add(surface, at)
  }

  return { show, isShown: () => shown !== null }
}
