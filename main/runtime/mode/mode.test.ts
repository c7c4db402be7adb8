/*
 * Checks the choice of the running mode at two levels. A table feeds the pure decision with
 * combinations of onboarding, credits, stored preference and running mode. The remaining tests
 * drive the reconciler over a mutable world, where applying a mode changes what the next run reads
 * as current. They cover what makes a run decide again, what it skips, and what it publishes,
 * stores or says along the way.
 */
import { expect, test, vi } from 'vitest'
import type { RuntimeAccount } from '../../backend/account/runtime-account'
import type { UsageAccess } from '../../backend/account/snapshot'
import type { TranscriptionMode } from '../../ipc/schemas'
import { resolveModeReconcile } from './reconcile'
import { createModeReconciler } from './reconciler'

const PRO = 'cloud:soniox:stt-rt-v5'
const BASIC = 'local:apple:speech'
const NOTICE = 'Pro mode requires available credits.'

/**
 * With no blocked message given, the decision falls back to its own text, which has to equal
 * NOTICE.
 */
const access = (canUseCloud: boolean): UsageAccess => ({
  loaded: true,
  canUseCloud,
  cloudBlockedMessage: null,
  canUseEveryday: true,
  overdrawnCredits: 0,
  effectiveSttMode: 'soniox',
})

// An empty preference is filled from the mode that runs, so 'local' stores the Basic value even
// with credits. An unreadable one such as 'nonsense' gives the default mode, but nothing is stored
// over it. The notice appears just where Pro was running and has to stop: with Basic already
// running, the same lack of credits stays silent.
test.each<[boolean, boolean, string, TranscriptionMode, string, string | null, string | null]>([
  // onboarded, credits, preference, running | next, stored, notice
  [false, true, '', 'macos-speech', 'soniox', PRO, null],
  [false, false, BASIC, 'soniox', 'soniox', null, null],
  [true, false, BASIC, 'soniox', 'macos-speech', null, null],
  [true, false, PRO, 'soniox', 'macos-speech', null, NOTICE],
  [true, false, PRO, 'macos-speech', 'macos-speech', null, null],
  [true, false, '', 'soniox', 'macos-speech', PRO, NOTICE],
  [true, false, '', 'local', 'macos-speech', BASIC, null],
  [true, true, PRO, 'macos-speech', 'soniox', null, null],
  [true, true, '', 'local', 'macos-speech', BASIC, null],
  [true, true, '', 'soniox', 'soniox', PRO, null],
  [true, true, 'nonsense', 'macos-speech', 'soniox', null, null],
  [true, true, BASIC, 'soniox', 'macos-speech', null, null],
])(
  'onboarded %s, credits %s, prefers %j, runs %s',
  (hasOnboarded, credits, sttModel, currentMode, ...expected) => {
    const usageAccess = access(credits)
    const decision = resolveModeReconcile({ sttModel, hasOnboarded, usageAccess, currentMode })
    // An undecided result is null and would give three undefined values here, which match no row.
    expect([decision?.nextMode, decision?.persist, decision?.notice]).toEqual(expected)
  },
)

function setUp() {
  const world = {
    account: { userUid: 'user_a', sttModel: PRO, hasOnboarded: true } as RuntimeAccount | null,
    words: 0,
    isUsageKnown: true,
    mode: 'soniox' as TranscriptionMode,
  }
  const deps = {
    // The word count feeds both the access flag and the total, and both are part of the key by
    // which a run recognises a state it has already handled.
    read: () => ({
      account: world.account,
      usageAccess: { ...access(world.words > 0), loaded: world.isUsageKnown },
      normalizedPlan: 'free' as const,
      totalWordsRemaining: world.words,
    }),
    getMode: () => world.mode,
    applyMode: vi.fn(async (mode: TranscriptionMode) => {
      world.mode = mode
    }),
    persist: vi.fn(async () => ({ ok: true })),
    publish: vi.fn(),
    notice: vi.fn(),
  }
  return { world, deps, reconciler: createModeReconciler(deps) }
}

test('an account without credits goes on in Basic, hears why, once, and has Pro back with the next credits', async () => {
  const { deps, reconciler, world } = setUp()
  // The first run notes its key before it awaits the mode change, so the second finds the same key
  // and returns without applying or publishing.
  await Promise.all([reconciler.run(), reconciler.run()])
  expect(deps.applyMode.mock.calls).toEqual([['macos-speech']])
  expect(deps.publish.mock.calls).toEqual([[{ settled: true, mode: 'macos-speech' }]])
  world.words = 12_000
  await reconciler.run()
  expect(world.mode).toBe('soniox')
  expect(deps.notice).toHaveBeenCalledTimes(1)
  expect(deps.persist).not.toHaveBeenCalled()
})

test('Basic runs on after a start until it is known whether there are credits for Pro', async () => {
  const { deps, reconciler, world } = setUp()
  // Credits are there, but not yet reported as loaded, so the decision is null and nothing is
  // published.
  Object.assign(world, { mode: 'macos-speech', isUsageKnown: false, words: 1 })
  await reconciler.run()
  expect([world.mode, deps.publish.mock.calls.length]).toEqual(['macos-speech', 0])
  // This flag is not part of the key. The next run gets through because the undecided one cleared
  // the key it had noted.
  world.isUsageKnown = true
  await reconciler.run()
  expect(world.mode).toBe('soniox')
})

test('the end of onboarding decides anew, though nothing else has changed', async () => {
  const { reconciler, world } = setUp()
  const account = { ...world.account!, sttModel: PRO }
  world.account = { ...account, hasOnboarded: false }
  await reconciler.run()
  expect(world.mode).toBe('soniox')
  // There are no credits in either run: before the end of onboarding Pro runs regardless,
  // afterwards the lack of them counts.
  world.account = { ...account, hasOnboarded: true }
  await reconciler.run()
  expect(world.mode).toBe('macos-speech')
})

test('a preference that could not be stored is tried again when the account has changed', async () => {
  const { deps, reconciler, world } = setUp()
  deps.persist.mockResolvedValue({ ok: false })
  world.account = { ...world.account!, sttModel: '' }
  await reconciler.run()
  // A readable preference changes the key, which also clears the memory of the failed store.
  world.account = { ...world.account, sttModel: BASIC }
  await reconciler.run()
  world.account = { ...world.account, sttModel: '' }
  // Still no credits, but a new key. The first run tried to store Pro, which was running then;
  // this one tries Basic, which runs by now.
  world.words = -1
  await reconciler.run()
  expect(deps.persist).toHaveBeenCalledTimes(2)
})

test('a mode that a window chose is taken back with the next word from the account', async () => {
  const { deps, reconciler, world } = setUp()
  await reconciler.run()
  world.mode = 'soniox'
  // The account is the same, so the key matches and the mode set by hand stays until the key is
  // forgotten.
  await reconciler.run()
  expect(world.mode).toBe('soniox')
  reconciler.forgetApplied()
  await reconciler.run()
  expect(world.mode).toBe('macos-speech')
  expect(deps.publish).toHaveBeenCalledTimes(2)
})

test('a mode that can not run here is tried again; signed out nothing changes', async () => {
  const { deps, reconciler, world } = setUp()
  deps.applyMode.mockRejectedValueOnce(new Error('no speech here'))
  await reconciler.run()
  // The chosen mode is published before it is applied; the failure then replaces it with null and
  // clears the key, so an unchanged account gets another try.
  expect(deps.publish).toHaveBeenLastCalledWith({ settled: true, mode: null })
  await reconciler.run()
  expect(world.mode).toBe('macos-speech')
  world.account = null
  await reconciler.run()
  expect(world.mode).toBe('macos-speech')
  expect(deps.publish).toHaveBeenLastCalledWith({ settled: true, mode: null })
})
