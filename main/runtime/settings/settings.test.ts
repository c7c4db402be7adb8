/*
 * Checks the device settings through real files in a temporary folder: what survives a restart,
 * what a damaged file yields and what a failed write leaves in force.
 */
import { writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { expect, test } from 'vitest'
import { createDeviceSettings } from '../../persistence/settings/settings'
import { temporaryFolder } from '../../persistence/testing'
import { createRuntimeSettings } from './settings'

/**
 * An id without its "user_" prefix. Both spellings must lead to the same entry.
 */
const HEX = '0123456789abcdef01234567'
const open = (folder: string) => createRuntimeSettings(createDeviceSettings(folder))

test('what was announced is remembered for each user, over a restart', async () => {
  const folder = temporaryFolder()
  const settings = open(folder)
  settings.setCreditsNudgeLatches(HEX, { tier: 100, freeCreditsOut: true })
  // An entry exists already under the other spelling, so tier 300 is dropped and 100 stays.
  settings.migrateCreditsNudgeLatches({ userId: `user_${HEX}`, tier: 300, freeCreditsOut: false })
  settings.migrateCreditsNudgeLatches({ userId: null, tier: 0, freeCreditsOut: false })
  expect(settings.getCreditsNudgeLatches('other')).toEqual({ tier: null, freeCreditsOut: false })
  // Opens the folder anew on each call, since the first instance would answer from memory. The
  // setters don't wait for the disk, hence the polls.
  const latchesOf = (user: string | null) => open(folder).getCreditsNudgeLatches(user)
  await expect.poll(() => latchesOf(`user_${HEX}`)).toEqual({ tier: 100, freeCreditsOut: true })
  // Tier 0 is a stored value, distinct from the null of a user without an entry.
  await expect.poll(() => latchesOf(null).tier).toBe(0)
})

test('a file with one broken entry counts as none', () => {
  const folder = temporaryFolder()
  // Entry b has a text for its tier and no flag. That rejects the whole map, so the sound tier 0
  // of a reads as null.
  const latches = { a: { tier: 0, freeCreditsOut: true }, b: { tier: 'low' } }
  writeFileSync(join(folder, 'credits-nudge-latches.json'), JSON.stringify({ latches }))
  writeFileSync(join(folder, 'audio-input.json'), '{"label":5}')
  expect(open(folder).getCreditsNudgeLatches('a').tier).toBeNull()
  expect(open(folder).getPreferredAudioInputLabel()).toBeNull()
})

test('a blank microphone name means the system default, and a failed write is told and still counts', async () => {
  // The folder doesn't exist, so each write fails.
  const settings = open(join(temporaryFolder(), 'missing'))
  await expect(settings.setPreferredAudioInputLabel(' Desk microphone ')).rejects.toThrow()
  expect(settings.getPreferredAudioInputLabel()).toBe('Desk microphone')
  await expect(settings.setPreferredAudioInputLabel('  ')).rejects.toThrow()
  expect(settings.getPreferredAudioInputLabel()).toBeNull()
})
