import { expect, test } from 'vitest'
import { mergeState, type Snapshot } from './snapshot'

const full = { phase: 'recording', toast: 'Hello', toneLabel: 'Neutral' } as Snapshot

test('nothing is known before the first full state', () => {
  expect(mergeState(null, 'widget-bridge:shell-state-changed', { phase: 'recording' })).toBeNull()
  expect(mergeState(null, 'widget-bridge:state-changed', { ...full })).toEqual(full)
})

test('a patch changes what it carries, a full state everything', () => {
  const patched = mergeState(full, 'widget-bridge:overlay-patch', { toast: null })
  expect(patched).toEqual({ ...full, toast: null })
  expect(mergeState(full, 'widget-bridge:state-changed', { phase: 'idle' })).toEqual({ phase: 'idle' })
})
