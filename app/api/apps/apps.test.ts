/*
 * Checks what a sibling product offers on this device, when Notes counts as locked, and when its
 * unlock is asked for again. The first two are plain functions and are called with hand-made
 * input. The last one runs on a real query cache, whose invalidations are watched while other
 * queries are read.
 */
import { QueryClient } from '@tanstack/react-query'
import { expect, it, vi } from 'vitest'
import { userKeys } from '../account/keys'
import { accountKeys } from '../billing/hooks'
import { RESOLVING, resolveNotesUnlock, syncNotesEligibilityWithUsage, UNLOCKED } from './notes-unlock'
import { resolveSiblingAction, type UserApp } from './siblings'

/**
 * Only 'old' is ever installed below, so a match on the second id has to be enough.
 */
const notes = { appId: 'notes', packageIds: ['new', 'old'], hasAccount: false } as UserApp

// The last two columns are the expected state and whether a click does anything. 'draw' has no
// download page, so its action is null.
it.each([
  ['an installed app without an account', notes, ['old'], 'sign-in', true],
  ['an installed app with an account', { ...notes, hasAccount: true }, ['old'], 'open', true],
  ['an account without the app', { ...notes, hasAccount: true }, [], 'get-app', true],
  ['an app that nobody offers', { ...notes, appId: 'draw' }, [], 'get-app', false],
])('knows what to do with %s', (_, app, installed, state, canRun) => {
  const action = resolveSiblingAction(app, installed)
  expect([action.state, action.run !== null]).toEqual([state, canRun])
})

it('locks Notes only on a clear word of the backend', () => {
  const eligibility = {
    gated: true,
    eligible: false,
    requiredMinutes: 30,
    usedMinutes: 12,
    remainingMinutes: 18,
    percent: 40,
  }
  // Undefined means no answer yet and null an answer that says nothing: the first waits, the
  // second unlocks.
  const gate = (alreadyHasNotes: boolean | null, answer: typeof eligibility | null | undefined) =>
    resolveNotesUnlock({ alreadyHasNotes, eligibility: answer })
  expect(gate(false, eligibility)).toMatchObject({ status: 'locked', minutesRemaining: 18, percent: 40 })
  expect(gate(false, undefined)).toBe(RESOLVING)
  // Null is not a no: while it is unknown whether the account has Notes, even a locking answer is
  // ignored.
  for (const has of [true, null]) expect(gate(has, eligibility)).toBe(UNLOCKED)
  expect(gate(false, null)).toBe(UNLOCKED)
  expect(gate(false, { ...eligibility, eligible: true })).toBe(UNLOCKED)
})

it('asks for the unlock again with every reading of the usage', async () => {
  const cache = new QueryClient()
  const invalidate = vi.spyOn(cache, 'invalidateQueries')
  const stop = syncNotesEligibilityWithUsage(cache)
  const read = (queryKey: readonly string[]) => cache.fetchQuery({ queryKey, queryFn: () => 1 })
  // Reading the apps has another key hash, so it must not set off the invalidation.
  await read(userKeys.apps())
  expect(invalidate).not.toHaveBeenCalled()
  await read(userKeys.usage())
  expect(invalidate).toHaveBeenCalledExactlyOnceWith({ queryKey: accountKeys.notesEligibility })
  stop()
  cache.clear()
})
