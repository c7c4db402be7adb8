/*
 * Drives the activation with fakes that write a word into one log, so that each test checks which
 * calls were made and in what order. Tests change the user, the onboarding state or the mode in
 * place and then call the method that has to notice.
 */
import { expect, it } from 'vitest'
import type { AccountDataSnapshot } from '../backend/account/snapshot'
import { createActivation } from './activation'

function setUp() {
  // The fakes read this object on each call, so a change to it counts from the next evaluation on.
  const now = { user: null as string | null, hasOnboarded: true, mode: 'soniox' as 'soniox' | 'macos-speech' }
  const log: string[] = []
  const say = (word: string) => () => void log.push(word)
  let active = false
  const activation = createActivation({
    controller: {
      isActive: () => active,
      activate: () => {
        active = true
        log.push('activate')
      },
      deactivate: () => {
        active = false
        log.push('deactivate')
      },
    },
    accountData: {
      get: () =>
        ({
          account: now.user && { userUid: now.user, hasOnboarded: now.hasOnboarded },
        }) as AccountDataSnapshot,
      refresh: async () => void log.push('refresh'),
    },
    audioAnalytics: { start: say('uploads'), stop: say('no uploads') },
    backend: { baseUrl: 'http://backend' },
    mode: { getMode: () => now.mode },
    prewarm: { start: say('warm'), stop: say('cold') },
    publishActive: () => {},
    ensureMainWindow: say('window'),
    log: () => {},
  })
  // Reading the log also empties it, so each expectation covers only what happened since the last
  // reading.
  return { now, activation, happened: () => log.splice(0) }
}

it('works for who is signed in and onboarded, and once', () => {
  const { now, activation, happened } = setUp()
  activation.evaluate()
  // The controller was inactive already, so there is no deactivation; the prewarming is stopped
  // all the same.
  expect(happened()).toEqual(['cold'])
  now.user = 'ada'
  now.hasOnboarded = false
  activation.evaluate()
  now.hasOnboarded = true
  happened()
  activation.evaluate()
  activation.evaluate()
  // The second evaluation finds the controller active and merely starts the prewarming again,
  // which is allowed to happen twice.
  expect(happened()).toEqual(['activate', 'uploads', 'warm', 'warm'])
  now.user = null
  activation.evaluate()
  expect(happened()).toEqual(['deactivate', 'no uploads', 'window', 'cold'])
})

it('waits while the main window onboards, and for what onboarding wrote', async () => {
  const { now, activation, happened } = setUp()
  now.user = 'ada'
  activation.evaluate()
  await activation.setOnboardingHold(true)
  happened()
  await activation.setOnboardingHold(false)
  // The refresh must come first, because the onboarding state it brings decides about the
  // activation.
  expect(happened()).toEqual(['refresh', 'activate', 'uploads', 'warm'])
  await activation.setOnboardingHold(true)
  // This way makes no refresh and needs no await. The log still holds the deactivation by the
  // hold, hence toContain.
  activation.releaseOnboardingHold()
  expect(happened()).toContain('activate')
})

it('keeps a key at hand in Pro only, and none of the last user', () => {
  const { now, activation, happened } = setUp()
  now.user = 'ada'
  activation.evaluate()
  happened()
  now.mode = 'macos-speech'
  activation.syncPrewarm()
  now.mode = 'soniox'
  activation.syncPrewarm()
  now.user = 'bob'
  activation.syncPrewarm()
  // The first pair comes from leaving the mode and returning to it. The second comes from the
  // change of user alone: the old key is dropped before one is fetched for bob.
  expect(happened()).toEqual(['cold', 'warm', 'cold', 'warm'])
})
