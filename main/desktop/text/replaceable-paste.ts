// Remembers where the last paste went, for as long as a change of style may still take its place.

import { steadyNow } from '../../../shared/clock'
import { buildReplaceTextContext } from './accessibility'
import type { ReplaceTextContext, TextInsertionResult } from './addon-types'

const replaceablePasteContextMaxAgeMs = 30_000

export type ReplaceablePaste = ReturnType<typeof createReplaceablePaste>

export function createReplaceablePaste() {
  let last: (ReplaceTextContext & { createdAt: number }) | null = null

  return {
    remember(result: TextInsertionResult, text: string): void {
      const context = buildReplaceTextContext(result, text)
      last = context && { ...context, createdAt: steadyNow() }
    },
    getActive() {
      if (last && steadyNow() - last.createdAt > replaceablePasteContextMaxAgeMs) last = null
      return last
    },
    clear(): void {
      last = null
    },
  }
}
