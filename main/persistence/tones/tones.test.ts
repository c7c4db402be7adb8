/*
 * Runs the store against a persistence in a temporary folder, with a clock that moves only on
 * demand, and checks the ranking as a function of its arguments. The store tests follow rows
 * through recording, syncing, replacing and deleting; the ranking tests pass the time in or
 * compare with the order of localeCompare.
 */
import { expect, test } from 'vitest'
import { buildToneUsagePackageIdFromFocusedApp } from '../../../shared/tones/usage'
import type { ToneUsageRecord } from '../../ipc/schemas'
import { createPersistence } from '..'
import { createKeychain, temporaryFolder } from '../testing'
import { sortToneOptionsWithUsage } from './ranking'

/**
 * A user id without its prefix. The store keeps it as user_ followed by these digits, and either
 * form finds the same rows.
 */
const HEX = '0123456789abcdef01234567'

function open() {
  // Stamps are exact because time stands at 1000 until tick adds another 1000.
  let now = 1000
  const clock = { now: () => now }
  const { toneUsage } = createPersistence({ folder: temporaryFolder(), encryption: createKeychain(), clock })
  return { toneUsage, tick: () => (now += 1000) }
}

test('uses are counted by user, app and style, and each makes the row due for sync again', () => {
  const { toneUsage, tick } = open()
  // The blank package id must become __unknown__, and the style must lose its spaces before it
  // enters the key.
  const use = { userUid: HEX, packageId: '  ', toneUid: ' formal ' }
  toneUsage.recordToneUsageForUserPackage({ ...use, appPackageName: 'Mail' })
  const [first] = toneUsage.getDirtyToneUsageRecordsForSync(HEX)
  // The second key has no row and must not disturb the marking of the first.
  toneUsage.markToneUsageRecordsSynced([first!.key, 'unknown'])
  expect(toneUsage.hasDirtyToneUsageForSync(HEX)).toBe(false)

  // A row is due only if its last use is later than its sync, so the second use needs a later time
  // than 1000.
  tick()
  toneUsage.recordToneUsageForUserPackage(use)
  // Asked with the prefixed id and null for the app, the store finds the same row. The second use
  // named no app, so Mail stays from the first.
  expect(toneUsage.getToneUsageForUserPackage(`user_${HEX}`, null)).toEqual([
    {
      key: `user_${HEX}___unknown___formal`,
      userUid: `user_${HEX}`,
      packageId: '__unknown__',
      toneUid: 'formal',
      rankCount: 2,
      updatedAt: 2000,
      lastSyncedAt: 1000,
      appPackageName: 'Mail',
    },
  ])
  expect(toneUsage.hasDirtyToneUsageForSync(HEX)).toBe(true)
  expect(toneUsage.clearToneUsageLastSyncedForUser(HEX)).toBe(1)
  toneUsage.deleteToneUsageRecord(use)
  expect(toneUsage.countToneUsageRowsForUser(HEX)).toBe(0)
})

test('rows of apps that only this device can name are counted, never sent and never replaced', () => {
  const { toneUsage } = open()
  const packageId = buildToneUsagePackageIdFromFocusedApp({ name: ' My App! ', platform: 'macos' })
  expect(packageId).toBe('__app__macos_my_app')
  toneUsage.recordToneUsageForUserPackage({ userUid: 'user_a', packageId, toneUid: 't' })
  toneUsage.recordToneUsageForUserPackage({ userUid: 'user_a', packageId: 'org.mail', toneUid: 't' })
  // The summary shows the row of the local app as changed too, though the list for sync leaves it
  // out.
  expect(toneUsage.summarizeToneUsageSync('user_a').map(({ dirty }) => dirty)).toEqual([true, true])
  const [own] = toneUsage.getDirtyToneUsageRecordsForSync('user_a')
  expect(toneUsage.getDirtyToneUsageRecordsForSync('user_a')).toHaveLength(1)

  // The key differs from the one the store would build, which shows that it is taken over as
  // given. The foreign record must be skipped for its user.
  const server = { ...own!, key: 'server', rankCount: 9 }
  const foreign = { ...server, key: 'foreign', userUid: 'user_b' }
  toneUsage.replaceToneUsageForUserWithServerRecords('user_a', [server, foreign])
  expect(
    toneUsage
      .getToneUsageForUser('user_a')
      .map(({ key }) => key)
      .sort(),
  ).toEqual(['server', 'user_a___app__macos_my_app_t'])
  // The negative count is refused after the old rows were deleted, so the count of 2 below proves
  // that the deletion was undone.
  const broken = { ...server, rankCount: -1 }
  expect(() => toneUsage.replaceToneUsageForUserWithServerRecords('user_a', [broken])).toThrow()
  expect(toneUsage.countToneUsageRowsForUser('user_a')).toBe(2)
})

test('the style last chosen for an app is remembered', () => {
  const { toneUsage } = open()
  toneUsage.setWidgetToneSelectionForUserPackage({ userUid: 'user_a', selectedToneUid: 'one' })
  toneUsage.setWidgetToneSelectionForUserPackage({ userUid: 'user_a', selectedToneUid: 'two' })
  expect(toneUsage.getWidgetToneSelectionForUserPackage('user_a')?.selectedToneUid).toBe('two')
  expect(toneUsage.getWidgetToneSelectionForUserPackage('user_a', 'org.mail')).toBeNull()
  expect(toneUsage.getWidgetToneSelectionForUserPackage(' ')).toBeNull()
})

test('styles are offered by use, which fades, then by label', () => {
  // A hundred hours, so that a time one day earlier is still positive.
  const now = 100 * 3_600_000
  const options = ['A', 'B', 'C'].map((id) => ({ id, label: id }))
  const used = (toneUid: string, rankCount: number, updatedAt: number) =>
    ({ toneUid, rankCount, updatedAt }) as ToneUsageRecord
  // After 24 hours C scores 4 × e^-2.4, about 0.36, and falls behind B with its fresh 3. A has no
  // record and comes last.
  const usage = [used('B', 3, now), used('C', 4, now - 24 * 3_600_000)]
  const order = (preferred: string | null, records = usage) =>
    sortToneOptionsWithUsage(options, records, preferred, now)
      .map(({ id }) => id)
      .join('')
  expect(order(null)).toBe('BCA')
  expect(order(' A ')).toBe('ABC')
  expect(order('missing')).toBe('BCA')
  // A score of 0 still counts as used: C precedes A and B, which have no record and go by label.
  expect(order(null, [used('C', 0, now)])).toBe('CAB')
})

test('labels stand in the order of the language, whatever letters they have', () => {
  const sorted = (labels: string[]) =>
    sortToneOptionsWithUsage(
      labels.map((label) => ({ id: label, label })),
      [],
      null,
    ).map(({ label }) => label)
  // Letters, digits and spaces alone take the plain comparison; the accented labels added below
  // send the whole list through localeCompare. Both ways must give the same order as the language
  // does.
  const plain = ['email', 'Bullet list', '2 lines', 'Bulletin', 'E mail', 'Concise', '10 lines']
  for (const labels of [plain, [...plain, 'Élan', 'Über', 'Zoë', 'Uhr']])
    expect(sorted(labels)).toEqual(labels.toSorted((a, b) => a.localeCompare(b)))
})
