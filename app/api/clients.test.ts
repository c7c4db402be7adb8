// @vitest-environment happy-dom
import { beforeEach, describe, expect, it, vi } from 'vitest'
import type { ApiFetch } from '../../shared/backend/request'
import { fetchOrganizationAssociations, fetchUserApps, fetchUserStats } from './account/clients'
import { loadReferralProgramFlag } from './account/flags'
import { toUserProfile } from './account/hooks'
import { createOrGetReferralCode, fetchReferredUsers, nudgeReferral } from './account/referrals'
import * as tones from './tones/client'

/**
 * Makes an apiFetch that ignores what it is asked. Each call builds a new Response, because a body
 * can be read only once.
 */
const reply =
  (status: number, body: unknown = {}): ApiFetch =>
  async () =>
    new Response(JSON.stringify(body), { status })
/**
 * Wraps a value in the `data` envelope in which the backend sends its answers.
 */
const data = (value: unknown) => reply(200, { data: value })

describe('account readers', () => {
  it('keep what is complete', async () => {
    const user = { uid: 'u', email: 'e' }
    // The first lacks its name and the second is no object, so only the third may be left.
    const associations = [{ organizationId: 'o' }, 5, { organizationId: 'o', organizationName: 'O' }]
    // toMatchObject also compares the length of arrays, so an incomplete association that slipped
    // through would fail here. The 'yes' must become null, not true.
    expect(await fetchOrganizationAssociations(data({ user, associations, verified: 'yes' }))).toMatchObject({
      associations: [{ organizationName: 'O', allowedDomains: [] }],
      verified: null,
    })
    // An account with a blank email makes the whole answer unusable, not just that field.
    expect(await fetchOrganizationAssociations(data({ user: { uid: 'u', email: '' } }))).toBeNull()
    // The row without an email is dropped, although it has the same uid. In the other the email is
    // trimmed, and the text 'true' doesn't count as a permission.
    expect(
      await fetchReferredUsers(data([{ uid: 'a' }, { uid: 'a', email: ' e ', canNudge: 'true' }])),
    ).toMatchObject([{ email: 'e', canNudge: false, wordsUsed: 0 }])
    // The app's own packageId comes first, then the others without the repeated 'p' and the
    // number. A blank name gives way to the appId.
    const apps = [{ appId: 'a', packageId: 'p', packageIds: ['q', 'p', 1], name: ' ', hasAccount: 'yes' }]
    expect(await fetchUserApps(data({ currentAppId: 'a', apps }))).toMatchObject({
      apps: [{ packageIds: ['p', 'q'], name: 'a', hasAccount: false }],
    })
    expect(await fetchUserStats(reply(500))).toBeNull()
  })

  // The code may be within `data` or at the top level, under different names, and is trimmed.
  it.each([
    [{ data: { code: ' c ' } }, 'c'],
    [{ referral: 'r' }, 'r'],
  ])('find the referral code in %j', async (body, referralCode) => {
    expect(await createOrGetReferralCode(reply(200, body))).toEqual({ referralCode })
  })

  it('take no failure for an account without referrals', async () => {
    // A referralCode of the wrong type is an error; the reader must not quietly move on to the
    // good `code` beside it.
    await expect(createOrGetReferralCode(data({ referralCode: 5, code: 'c' }))).rejects.toThrow()
    // These two reject with the status, whereas fetchUserStats above resolves with null for the
    // same 500.
    for (const read of [createOrGetReferralCode, fetchReferredUsers])
      await expect(read(reply(500))).rejects.toThrow('could not be read (500)')
  })

  it('do not take a lost answer for the end of the referral programme', async () => {
    const authFetch = vi.fn()
    Object.assign(window, { conveyor: { auth: { authFetch } } })
    // Each null stands for a 502. The answers are used up in this order, one for each reading.
    const answers = [{ enabled: true }, null, { enabled: false }, null]
    for (const flag of answers)
      authFetch.mockResolvedValueOnce({ status: flag ? 200 : 502, body: JSON.stringify({ data: flag }) })
    const isRunning = async () => (await loadReferralProgramFlag())?.enabled
    // In each pair the second reading is the lost one and must repeat what the first said: true
    // stays true, and false stays false.
    expect([await isRunning(), await isRunning()]).toEqual([true, true])
    expect([await isRunning(), await isRunning()]).toEqual([false, false])
  })

  it('put a refused nudge into words', async () => {
    // A refusal resolves with `ok: false` instead of rejecting, and carries the trimmed email.
    expect(await nudgeReferral(reply(500), ' a@b ')).toMatchObject({
      ok: false,
      message: 'Unable to nudge referral right now.',
      email: 'a@b',
    })
  })

  it('split a full name where the account has no parts', () => {
    // The blank firstName counts as missing, so the name is split at its first gap, however wide:
    // 'Ada' and then all the rest. The empty plan becomes 'free'.
    const account = {
      user: { id: 'a', name: 'Ada  King Lovelace', email: 'e', plan: '' },
      data: { firstName: ' ' },
    }
    expect(toUserProfile(account as never)).toMatchObject({
      firstName: 'Ada',
      lastName: 'King Lovelace',
      plan: 'free',
    })
  })
})

describe('style writers', () => {
  // Shared by all tests of this group and not cleared between them. The last test compares the
  // full list of calls, so no earlier one may cause a call.
  const deleteToneUsage = vi.fn(async () => {})
  beforeEach(() => void Object.assign(window, { conveyor: { db: { deleteToneUsage } } }))

  // Each write is wrapped in a function, so that its request starts inside the test that expects
  // the rejection.
  it.each([
    [
      'a rejected prompt',
      () => tones.createTone(reply(400, { message: 'Too vague' }), {} as never),
      { name: 'TonePromptValidationError', message: 'Too vague' },
    ],
    [
      'a failed save',
      () => tones.updateTone(reply(500, { error: 'Down' }), 'a', {} as never),
      { name: 'Error', message: 'Down' },
    ],
    ['a taken name', () => tones.unarchiveTone(reply(409), 'a'), { message: tones.DUPLICATE_LABEL_FALLBACK }],
    [
      'a style in use',
      () => tones.archiveTone(reply(409), 'a'),
      { message: 'Failed to move style to templates.' },
    ],
    [
      'a missing style',
      () => tones.deleteTone(reply(404, { error: 'Gone', message: 'x' }), 'a'),
      { statusCode: 404, message: 'Gone' },
    ],
    [
      'half a link',
      () => tones.shareTone(data({ shareId: 's' }), 'a'),
      { message: 'Failed to create a share link for this style.' },
    ],
  ])('say what is wrong with %s', async (_, write, error) => {
    await expect(write()).rejects.toMatchObject(error)
  })

  it('forget the use of a style in an application that it left', async () => {
    // The owner is 24 characters long and comes without a prefix; the local record is expected
    // under `user_` and those characters.
    await tones.deleteInstalledApp(data({ owner: 'ab'.repeat(12), packageId: 'p', toneUid: 't' }), 'x/y')
    // Without an owner it isn't known whose use to forget, so this call must not reach the local
    // database.
    await tones.deleteInstalledApp(data({ packageId: 'p', toneUid: 't' }), 'x')
    // The backend has already removed the app by then, so a failure of the local clean-up must not
    // turn the result into a failure.
    deleteToneUsage.mockRejectedValueOnce(new Error('disk full'))
    const full = tones.deleteInstalledApp(data({ owner: 'user_a', packageId: 'p', toneUid: 't' }), 'x')
    expect(await full).toBe(true)
    // Two calls for three deletions: the first and the third. An owner that already begins with
    // `user_` stays as it is.
    expect(deleteToneUsage.mock.calls).toEqual([
      [{ userUid: `user_${'ab'.repeat(12)}`, packageId: 'p', toneUid: 't' }],
      [{ userUid: 'user_a', packageId: 'p', toneUid: 't' }],
    ])
  })
})
