/*
 * Reads the user's referral code and referred friends, and sends nudges and invitations. The two
 * readers reject when the backend fails, so that a cache never keeps a failure as an answer. The
 * two senders share `postEmail`: a refusal comes back as a result with `ok: false` and a message
 * to show, while an outage or an empty success rejects.
 */
import {
  asRecord,
  finiteOrNull,
  readBody,
  readList,
  textOrNull,
  trimmedOrNull,
} from '../../../shared/backend/read'
import { type ApiFetch, buildHeaders, NO_WORD } from '../../../shared/backend/request'
import { backendUrl } from '../../../shared/build-settings'
import { postJson } from '../post'

export interface ReferredUser {
  uid: string
  name: string
  email: string
  wordsUsed: number
  referredAt: string | null
  referralRewardGrantedAt: string | null
  lastReferralNudgedAt: string | null
  nextReferralNudgeAt: string | null
  canNudge: boolean
}

/**
 * `ok: false` is a refusal by the backend; `message` is filled in either case.
 */
interface ReferralNudgeResult {
  ok: boolean
  message: string
  email: string
  lastReferralNudgedAt: string | null
  nextReferralNudgeAt: string | null
}

interface ReferralInviteResult {
  ok: boolean
  message: string
  email: string
  /**
   * Null when the backend didn't say, which is not the same as zero credits.
   */
  credits: number | null
  referralUrl: string | null
  invitesRemainingToday: number | null
}

/**
 * The order is the order of search: an earlier name wins over a later one.
 */
const CODE_FIELDS = ['referralCode', 'referral_code', 'code', 'referral']

/**
 * Gives the user's referral code, which the backend creates on the first request and repeats on all others. An answer
 * without a code rejects: the window would keep it for good.
 */
export async function createOrGetReferralCode(apiFetch: ApiFetch): Promise<{ referralCode: string }> {
  const response = await apiFetch(backendUrl('/user/referral-code'), {
    method: 'POST',
    headers: buildHeaders(),
  })
  // A refused request leaves an empty body, so it ends in the same error below as an answer
  // without a code.
  const body = response.ok ? await readBody(response) : {}
  // Looks through four names under `data`, then the same four at the top level. For `{ data: {
  // code: ' c ' } }` the third place holds the value, which is trimmed to "c".
  const places = [asRecord(body.data) ?? {}, body].flatMap((place) =>
    CODE_FIELDS.map((field) => place[field]),
  )
  // The first value present decides, even if it is no usable text; later places aren't tried.
  const referralCode = trimmedOrNull(places.find((value) => value !== undefined && value !== null))
  if (!referralCode) throw new Error(`The referral code could not be read (${response.status}).`)
  return { referralCode }
}

export async function fetchReferredUsers(apiFetch: ApiFetch): Promise<ReferredUser[]> {
  const response = await apiFetch(backendUrl('/referrals/referred-users'), { headers: buildHeaders() })
  return readList(response, 'The referred users', (item) => {
    // Drops an entry whose id or email isn't text; the other fields have fallbacks.
    if (typeof item.uid !== 'string' || typeof item.email !== 'string') return null
    return {
      uid: item.uid,
      name: trimmedOrNull(item.name) ?? '',
      email: item.email.trim(),
      wordsUsed: finiteOrNull(item.wordsUsed) ?? 0,
      referredAt: textOrNull(item.referredAt),
      referralRewardGrantedAt: textOrNull(item.referralRewardGrantedAt),
      lastReferralNudgedAt: textOrNull(item.lastReferralNudgedAt),
      nextReferralNudgeAt: textOrNull(item.nextReferralNudgeAt),
      canNudge: item.canNudge === true,
    }
  })
}

/**
 * `texts` supplies the wording for when the backend sends no message of its own; `failed` is also
 * the text of the thrown error.
 */
async function postEmail(
  apiFetch: ApiFetch,
  path: string,
  email: string,
  texts: { done: string; failed: string },
) {
  const address = email.trim()
  const response = await postJson(apiFetch, path, { email: address })
  const body = await readBody(response)
  // An outage must not pass for a refusal, which means that this friend has been reminded already, nor an empty answer
  // for a message that was sent.
  const saysNothing = response.ok && Object.keys(body).length === 0
  // A refusal below `NO_WORD` passes this point even with an empty body and gets the `failed`
  // text.
  if (saysNothing || response.status >= NO_WORD) throw new Error(texts.failed)
  const data = asRecord(body.data) ?? {}
  const { ok } = response
  const message = trimmedOrNull(body.message) ?? (ok ? texts.done : texts.failed)
  // The address as the backend repeats it is preferred; otherwise the trimmed input is returned.
  return { data, answer: { ok, message, email: trimmedOrNull(data.email) ?? address } }
}

export async function nudgeReferral(apiFetch: ApiFetch, email: string): Promise<ReferralNudgeResult> {
  const { data, answer } = await postEmail(apiFetch, '/referrals/nudge', email, {
    done: 'Referral nudged successfully',
    failed: 'Unable to nudge referral right now.',
  })
  // After a refusal these dates are still read, so a caller can show when the next nudge is
  // possible if the backend says so.
  return {
    ...answer,
    lastReferralNudgedAt: textOrNull(data.lastReferralNudgedAt),
    nextReferralNudgeAt: textOrNull(data.nextReferralNudgeAt),
  }
}

export async function sendReferralInvite(apiFetch: ApiFetch, email: string): Promise<ReferralInviteResult> {
  const { data, answer } = await postEmail(apiFetch, '/referrals/invite', email, {
    done: 'Invite sent',
    failed: 'Unable to send that invite right now.',
  })
  // `credits` and `invitesRemainingToday` keep a real zero; only a missing or unusable number
  // becomes null.
  return {
    ...answer,
    credits: finiteOrNull(data.credits),
    referralUrl: trimmedOrNull(data.referralUrl),
    invitesRemainingToday: finiteOrNull(data.invitesRemainingToday),
  }
}
