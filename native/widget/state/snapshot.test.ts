/*
 * Checks how `mergeState` treats a full state and a patch, with and without an earlier record. The
 * fixtures are casts that hold just a few fields.
 */
import { expect, test } from 'vitest'
import { mergeState, type Snapshot, type StateMessage } from './snapshot'

const full = { phase: 'recording', toast: 'Hello', toneLabel: 'Neutral' } as Snapshot
const whole = (payload: Snapshot): StateMessage => ({ channel: 'state-changed', payload })
const card = { channel: 'overlay-patch', payload: { toast: null } } as StateMessage

test('nothing is known before the first full state', () => {
  expect(mergeState(null, card)).toBeNull()
  expect(mergeState(null, whole(full))).toEqual(full)
})

test('a patch changes what it carries, a full state everything', () => {
  expect(mergeState(full, card)).toEqual({ ...full, toast: null })
  // Lacks `toast` and `toneLabel`, so merging instead of replacing would leave the old ones behind
  // and fail.
  const next = { phase: 'idle' } as Snapshot
  expect(mergeState(full, whole(next))).toEqual(next)
})
