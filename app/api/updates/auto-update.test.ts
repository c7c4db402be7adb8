/*
 * Checks the pure functions that read the updater's reports and that decide whether the window
 * looks for an update when it opens. Nothing is rendered, and the clock is passed in, so the
 * results do not depend on when the tests run.
 */
import { describe, expect, it } from 'vitest'
import { mapEventDetailToState, mapSnapshotToState, shouldAutoCheckOnMount } from './auto-update'

describe('an update', () => {
  const now = Date.parse('2026-01-01T12:00:00Z')
  // At noon, 11:01 is 59 minutes ago and too recent, while 11:00 is exactly an hour and counts as
  // due. An unreadable date counts as never checked.
  it.each([
    ['idle', '2026-01-01T11:01:00Z', false],
    ['idle', '2026-01-01T11:00:00Z', true],
    ['not-available', 'some day', true],
    ['error', '2026-01-01T11:59:00Z', true],
    ['downloaded', null, false],
  ] as const)('is looked for when the last state was %s of %s: %s', (status, lastCheckedAt, wanted) => {
    const snapshot = { status, lastCheckedAt, version: null, percent: null, message: null }
    expect(shouldAutoCheckOnMount(snapshot, now)).toBe(wanted)
  })

  it('is told alike by a push and by a snapshot, and an unknown push tells nothing', () => {
    const info = { version: '2.0.0' }
    expect(mapEventDetailToState({ state: 'downloaded', info })?.state).toEqual({
      status: 'downloaded',
      ...info,
    })
    const snapshot = {
      status: 'downloaded',
      ...info,
      percent: null,
      message: null,
      lastCheckedAt: null,
    } as const
    expect(mapSnapshotToState(snapshot)).toEqual({ status: 'downloaded', ...info })
    expect(mapEventDetailToState({ state: 'exploded' })).toBeNull()
    expect(mapSnapshotToState(null)).toEqual({ status: 'idle' })
  })
})
