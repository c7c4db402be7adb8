// Picks out of a window's elements the rows that tell what the user is looking at: those nearest to the caret,
// without controls, dates and repetitions.

import type { ScreenContextNode } from '../../ipc/schemas'
import { withoutHalves } from './accessibility'

const ROWS_AFTER_CARET = 4

const CONTROL_ROLES = new Set([
  'AXButton',
  'AXToolbarButton',
  'AXMenuButton',
  'AXPopUpButton',
  'AXMenuItem',
  'AXMenuBarItem',
  'AXCheckBox',
  'AXRadioButton',
  'AXTab',
  'AXDisclosureTriangle',
  'AXSlider',
  'AXIncrementor',
  'AXProgressIndicator',
  'AXScrollBar',
  'AXImage',
])

const KEYBOARD_HINT = /\s*\bpress (?:enter|return|space|tab)\b[^.]*\.?/gi
const AGO =
  /^(?:(?:last reply|edited|sent|updated)\s+)?(?:\d+\s+(?:second|minute|hour|day|week|month|year)s?\s+ago|just now|today|yesterday)$/i
const AT_TIME =
  /^(?:[a-z]{3,9}\.?\s+\d{1,2}(?:st|nd|rd|th)?,?\s+(?:\d{4}\s+)?)?(?:at\s+)?\d{1,2}:\d{2}(?::\d{2})?(?:\s*[ap]m)?$/i

/** What the prompt says already. */
export interface Seen {
  keys: Set<string>
  /** Texts whose parts needn't be said again. */
  containers: string[]
}

export interface Row {
  position: number
  text: string
}

/** One line, and no longer than the limit. */
export function clean(value: string | undefined, limit = Number.POSITIVE_INFINITY): string {
  const text = (value ?? '').replace(/\s+/g, ' ').trim()
  return text.length > limit ? `${withoutHalves(text.slice(0, limit - 1))}…` : text
}

export const dedupeKey = (text: string): string => text.toLowerCase().replace(/…$/, '').trim()

function rowText(node: ScreenContextNode, seen: Seen, dropFragments: boolean): string | null {
  if (CONTROL_ROLES.has(node.role)) return null
  const text = clean(node.text.replace(KEYBOARD_HINT, ''))
  if (text.length < 3 || !/[\p{L}\p{N}]/u.test(text) || AGO.test(text) || AT_TIME.test(text)) return null
  const key = dedupeKey(text)
  if (seen.keys.has(key)) return null
  if (dropFragments && seen.containers.some((container) => container.includes(key))) return null
  seen.keys.add(key)
  return text
}

/** The most telling rows first: the one above the caret, those below it, then further up. */
export function usefulRows(
  nodes: ScreenContextNode[],
  limit: number,
  seen: Seen,
  kind: 'rows' | 'fragments',
): Row[] {
  const focused = nodes.findIndex((node) => node.focused)
  const anchor = focused < 0 ? nodes.length : focused

  function collect(from: number, step: 1 | -1, most: number): Row[] {
    const rows: Row[] = []
    for (let position = from; nodes[position] && rows.length < most; position += step) {
      const text = rowText(nodes[position]!, seen, kind === 'fragments')
      if (text) rows.push({ position, text })
    }
    return rows
  }

  const after = collect(anchor + 1, 1, ROWS_AFTER_CARET)
  const before = collect(anchor - 1, -1, limit - after.length)
  return [...before.slice(0, 1), ...after, ...before.slice(1)]
}
