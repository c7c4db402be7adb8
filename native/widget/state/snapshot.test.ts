import { expect, test } from 'vitest'
import { mergeState, type Snapshot } from './snapshot'

const full = { phase: 'recording', toast: 'Hello', toneLabel: 'Neutral' } as Snapshot

test('nothing is known before the first full state', () => {
  expect(mergeState(null, 'shell-state-changed', { phase: 'recording' })).toBeNull()
  expect(mergeState(null, 'state-changed', { ...full })).toEqual(full)
})

test('a patch changes what it carries, a full state everything', () => {
  const patched = mergeState(full, 'overlay-patch', { toast: null })
  expect(patched).toEqual({ ...full, toast: null })
  expect(mergeState(full, 'state-changed', { phase: 'idle' })).toEqual({ phase: 'idle' })
})
