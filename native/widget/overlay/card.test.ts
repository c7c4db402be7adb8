/*
 * Feeds cardOf one partial snapshot per row and compares the kind of card that comes back. Rows
 * that set several fields at once pin the order in which cardOf looks at them.
 */
import { expect, test } from 'vitest'
import type { Snapshot } from '../state/snapshot'
import { cardOf } from './card'

test.each<[string, Partial<Snapshot>, string | undefined]>([
  ['no text, no card', { pasteCreditsVariant: 'low', pastePersist: true }, undefined],
  ['credits come first', { pasteText: 'a', pasteCreditsVariant: 'out', pasteActionLabel: 'b' }, 'credits'],
  ['the reminder persists too', { pasteText: 'a', pasteReminderMode: true, pastePersist: true }, 'reminder'],
  [
    'an action has its own button',
    { pasteText: 'a', pasteUndoActionId: 'x', pasteActionLabel: 'b' },
    'action',
  ],
  ['a button alone', { pasteText: 'a', pasteActionLabel: 'Open History', pastePersist: true }, 'notice'],
  ['a text that stays waits to be pasted', { pasteText: 'a', pastePersist: true }, 'ready'],
  ['all others just tell', { pasteText: 'a', pasteDismissAfterMs: 3000 }, 'notice'],
])('%s', (_, state, kind) => {
  // The cast lets a row leave fields out; they read as undefined. A null card gives undefined here
  // too.
  expect(cardOf(state as Snapshot)?.kind).toBe(kind)
})
