/*
 * Checks the logic behind the onboarding without rendering anything: the order and progress of the
 * steps, the events sent along the way, the account fields made from the answers, the state of a
 * permission and the keys drawn for a hotkey. The analytics receive their clock and their capture
 * functions from the tests, so durations are exact and each event can be read back.
 */
import { afterEach, expect, it, vi } from 'vitest'
import { createOnboardingAnalytics } from './analytics'
import { permissionState } from './permissions/requests'
import { crumbsAt, PLACES, progressPercent, STEPS } from './places'
import { toAccountFields } from './profile/profile-form'
import { parseHotkeyToKeyIds, rowsAround } from './shortcuts/keyboard'

afterEach(() => vi.unstubAllGlobals())

it('leads through all steps, each with its part of the way behind it', () => {
  // A Set keeps the order of first appearance, so this folds the phases of a step into one entry
  // and checks the order too.
  expect([...new Set(PLACES.map(({ step }) => step))]).toEqual(STEPS)
  // 28.57 is two sevenths of 100: the first of seven steps already counts as two, and the step
  // before the last reaches 100.
  expect(progressPercent('profile')).toBeCloseTo(28.57)
  expect(progressPercent('learn')).toBe(100)
  const statuses = (step: (typeof STEPS)[number]) => crumbsAt(step).map(({ status }) => status)
  expect(statuses('profile')).toEqual(['done', 'upcoming', 'upcoming', 'upcoming'])
  expect(statuses('mic-test')).toEqual(['done', 'current', 'upcoming', 'upcoming'])
  expect(statuses('learn')).toEqual(['done', 'done', 'done', 'current'])
})

it('tells how a way back and forth went, and of its end only once', () => {
  let now = 0
  const capture = vi.fn()
  const setPersonProperties = vi.fn()
  const analytics = createOnboardingAnalytics({ capture, setPersonProperties, now: () => now })
  // Nine views in all: profile, permissions, back to profile, then the remaining six steps in
  // order.
  const path = ['profile', 'permissions', 'profile', ...STEPS.slice(1)] as const
  path.forEach((step, index) => {
    analytics.trackStepViewed(step)
    now += 1500
    // Index 1 is the visit to permissions that ends by going back, so it completes nothing. The
    // last step has no successor here and is left to trackCompleted.
    if (path[index + 1] && index !== 1) analytics.trackStepCompleted(step)
  })
  // Drops the events of the way so far, so that only those of the end are compared.
  capture.mockClear()
  analytics.trackCompleted()
  analytics.trackCompleted()
  analytics.trackLeft()
  // Nine views of 1.5 seconds make 13.5, reported as 14, and the last step's 1.5 is reported as 2.
  // Profile was completed twice but counts once among the seven. The second trackCompleted and
  // trackLeft add nothing.
  expect(capture.mock.calls).toEqual([
    ['onboarding_step_completed', { step: 'ready', step_index: 7, step_count: 7, duration_seconds: 2 }],
    ['onboarding_completed', { step_count: 7, steps_completed: 7, total_duration_seconds: 14 }],
  ])
  expect(setPersonProperties).toHaveBeenCalledExactlyOnceWith({ has_onboarded: true })
})

it('says where somebody gave up', () => {
  const capture = vi.fn()
  const analytics = createOnboardingAnalytics({ capture, setPersonProperties: vi.fn(), now: () => 0 })
  analytics.trackStepViewed('language')
  analytics.trackLeft()
  const properties = { last_step: 'language', last_step_index: 4, steps_completed: 0, duration_seconds: 0 }
  expect(capture).toHaveBeenLastCalledWith('onboarding_abandoned', expect.objectContaining(properties))
})

/**
 * The spaces around the age are deliberate: every case expects the number 30.
 */
const answers = { age: ' 30 ', company: '', designation: '', referralChannel: '', referralDetail: '' }
it.each([
  [{ name: ' Ada  van Moss ' }, { name: 'Ada  van Moss', firstName: 'Ada', lastName: 'van Moss' }],
  [{ name: 'Ada' }, { name: 'Ada', firstName: 'Ada', lastName: '' }],
  // A question that was not answered leaves the account as it is.
  [{ name: ' ', referralDetail: 'Google' }, {}],
  [
    { name: '', referralChannel: 'YouTube', company: ' Northwind ' },
    { referralChannel: 'YouTube', company_name: 'Northwind' },
  ],
])('writes the answers %j as %j', (given, fields) => {
  expect(toAccountFields({ ...answers, ...given })).toEqual({ age: 30, ...fields })
})

it('asks for no permission that the desktop does not know', () => {
  const permissions = (status: string) =>
    ({ microphone: { status, canRequest: false } }) as Parameters<typeof permissionState>[0]
  // Permissions that have not been read yet count as missing, not as granted.
  expect(permissionState(null, 'microphone')).toBe('missing')
  expect(permissionState(permissions('denied'), 'microphone')).toBe('missing')
  expect(permissionState(permissions('granted'), 'microphone')).toBe('granted')
  expect(permissionState(permissions('unsupported'), 'microphone')).toBe('unneeded')
})

it.each([
  ['Double+Fn', ['fn']],
  ['DoubleControl', ['ctrl']],
  ['Command+Shift+Z', ['shift', 'z', 'command']],
  ['LeftOption', ['option']],
  ['Double+RightCommand', ['command']],
  ['F13', []],
])('draws for %s a part of the keyboard that has its keys, and marks %j', (hotkey, ids) => {
  // The ids are compared in the order in which the keys are drawn, not in that of the hotkey, so
  // Command+Shift+Z gives shift, z, command. F13 marks nothing.
  const drawn = rowsAround(hotkey).flat()
  const marked = parseHotkeyToKeyIds(hotkey)
  expect(drawn.map(({ id }) => id).filter((id) => marked.has(id))).toEqual(ids)
})
