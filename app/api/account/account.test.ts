// @vitest-environment happy-dom
import { describe, expect, it, vi } from 'vitest'
import { reply, replyData } from '../backend.fixture'
import { fetchOrganizationAssociations, fetchUserApps, fetchUserStats } from './clients'
import { loadReferralProgramFlag } from './flags'
import { toUserProfile } from './hooks'
import { createOrGetReferralCode, fetchReferredUsers, nudgeReferral } from './referrals'

describe('account readers', () => {
  it('keep what is complete', async () => {
    const user = { uid: 'u', email: 'e' }
    // The first entry has no name and the second is no record, so only the third survives. "yes"
    // is no boolean and reads as null, which means unknown.
    const associations = [{ organizationId: 'o' }, 5, { organizationId: 'o', organizationName: 'O' }]
    expect(
      await fetchOrganizationAssociations(replyData({ user, associations, verified: 'yes' })),
    ).toMatchObject({
      associations: [{ organizationName: 'O', allowedDomains: [] }],
      verified: null,
    })
    // An empty email counts as missing, and without it the whole answer is refused.
    expect(await fetchOrganizationAssociations(replyData({ user: { uid: 'u', email: '' } }))).toBeNull()
    // The first user lacks an email and is dropped. For the second, the text "true" doesn't permit
    // a nudge, and missing words count as zero.
    expect(
      await fetchReferredUsers(replyData([{ uid: 'a' }, { uid: 'a', email: ' e ', canNudge: 'true' }])),
    ).toMatchObject([{ email: 'e', canNudge: false, wordsUsed: 0 }])
    // `packageId` goes first, the repeated "p" and the number disappear, and a blank name gives
    // way to the app's id.
    const apps = [{ appId: 'a', packageId: 'p', packageIds: ['q', 'p', 1], name: ' ', hasAccount: 'yes' }]
    expect(await fetchUserApps(replyData({ currentAppId: 'a', apps }))).toMatchObject({
      apps: [{ packageIds: ['p', 'q'], name: 'a', hasAccount: false }],
    })
    expect(await fetchUserStats(reply(500))).toBeNull()
  })

  // One code lies under `data` and needs trimming; the other is at the top level, under the last
  // of the accepted names.
  it.each([
    [{ data: { code: ' c ' } }, 'c'],
    [{ referral: 'r' }, 'r'],
  ])('find the referral code in %j', async (body, referralCode) => {
    expect(await createOrGetReferralCode(reply(200, body))).toEqual({ referralCode })
  })

  it('take no failure for an account without referrals', async () => {
    // The number is found first and ends the search, so the usable `code` beside it isn't taken.
    await expect(createOrGetReferralCode(replyData({ referralCode: 5, code: 'c' }))).rejects.toThrow()
    for (const read of [createOrGetReferralCode, fetchReferredUsers])
      await expect(read(reply(500))).rejects.toThrow('could not be read (500)')
  })

  it('do not take a lost answer for the end of the referral programme', async () => {
    const authFetch = vi.fn()
    Object.assign(window, { conveyor: { auth: { authFetch } } })
    // Null stands for a lost answer, sent below with status 502.
    const answers = [{ enabled: true }, null, { enabled: false }, null]
    for (const flag of answers)
      authFetch.mockResolvedValueOnce({ status: flag ? 200 : 502, body: JSON.stringify({ data: flag }) })
    const isRunning = async () => (await loadReferralProgramFlag())?.enabled
    // The second request is lost, and the stored copy of the first answers for it.
    expect([await isRunning(), await isRunning()]).toEqual([true, true])
    // A real "false" replaces the copy, so the next lost answer reads false as well.
    expect([await isRunning(), await isRunning()]).toEqual([false, false])
  })

  it('put a refused nudge into words', async () => {
    // Status 500 still counts as a refusal and resolves with `ok: false`, while 502 rejects.
    expect(await nudgeReferral(reply(500), ' a@b ')).toMatchObject({
      ok: false,
      message: 'Unable to nudge referral right now.',
      email: 'a@b',
    })
    await expect(nudgeReferral(reply(502), 'a@b')).rejects.toThrow()
  })

  it('split a full name where the account has no parts', () => {
    // The blank first name falls back to the first word of `name`; the remaining words are joined
    // by single spaces.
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
