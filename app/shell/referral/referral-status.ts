import { creditsPerMinute, formatTalkMinutes } from '../../../shared/credits/talk-time'
import type { ReferredUser } from '../../api/account/referrals'

/** How many words a friend must dictate before both have earned something. */
export const REFERRAL_REWARD_THRESHOLD = 500

/** What a friend still has to dictate. A minute that was only begun counts, or nothing would seem left of it. */
export const formatUseToCome = (credits: number): string =>
  formatTalkMinutes(Math.ceil(credits / creditsPerMinute('pro')))

function usDate(iso: string | null, month: 'long' | 'short'): string | null {
  const date = new Date(iso ?? '')
  if (Number.isNaN(date.getTime())) return null
  return date.toLocaleDateString('en-US', { month, day: 'numeric', year: 'numeric' })
}

type Progress = Pick<ReferredUser, 'wordsUsed' | 'referralRewardGrantedAt'>

export function getReferralStatus({ wordsUsed, referralRewardGrantedAt }: Progress): string {
  if (referralRewardGrantedAt) {
    const day = usDate(referralRewardGrantedAt, 'short')
    return day ? `Granted on ${day}` : 'Reward granted'
  }
  const left = Math.max(0, REFERRAL_REWARD_THRESHOLD - wordsUsed)
  return `${formatUseToCome(left)} left`
}

export function describeReferral(user: Progress & Pick<ReferredUser, 'referredAt'>): string {
  const joined = user.referralRewardGrantedAt ? usDate(user.referredAt, 'long') : null
  return joined ? `Joined on ${joined}` : getReferralStatus(user)
}

/** Tells when the next reminder may go out, as dates are written where the user lives. */
export function nudgeTime(iso: string | null): string | null {
  const date = new Date(iso ?? '')
  if (Number.isNaN(date.getTime())) return null
  return date.toLocaleString(undefined, {
    month: 'short',
    day: 'numeric',
    hour: 'numeric',
    minute: '2-digit',
  })
}
