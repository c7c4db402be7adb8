/*
 * Lists the friends somebody has invited and lets them be reminded. The hook holds the one email
 * whose reminder is under way, and its result is passed into the list as props, so the sending
 * state lives with whoever calls the hook. A click on a row runs the request, shows a toast for
 * the outcome and marks the referred users as stale, so that fresh rows decide whether the button
 * may be used again.
 */
import { useQueryClient } from '@tanstack/react-query'
import { useState } from 'react'
import { userKeys } from '../../api/account/keys'
import { nudgeReferral, type ReferredUser } from '../../api/account/referrals'
import { toUserMessage } from '../../api/errors'
import { useAuth } from '../../api/session/auth'
import { Button } from '../../components/ui/button'
import { showErrorToast, showInfoToast, showSuccessToast } from '../../components/ui/toasts'
import { Tooltip } from '../../components/ui/tooltip'
import { describeReferral, nudgeTime } from './referral-status'

/** Sends reminders to invited friends, one at a time, whichever row it is for. */
export function useNudge() {
  const { apiFetch } = useAuth()
  const cache = useQueryClient()
  const [pendingNudgeEmail, setPendingNudgeEmail] = useState<string | null>(null)

  async function handleNudgeReferral(email: string): Promise<void> {
    // The email doubles as a lock for the whole list. The other rows keep their buttons, but a
    // click there does nothing until the running reminder is finished.
    if (pendingNudgeEmail) return
    setPendingNudgeEmail(email)
    try {
      const { ok, nextReferralNudgeAt } = await nudgeReferral(apiFetch, email)
      const next = nudgeTime(nextReferralNudgeAt)
      // A reply without ok is no failure of the request: the reminder was held back because one
      // went out before. Real failures are thrown and end in the catch below.
      if (ok) showSuccessToast(next ? `Reminder sent. Next nudge after ${next}.` : 'Reminder sent.')
      else {
        showInfoToast(
          next
            ? `You already nudged this invite. Try again after ${next}.`
            : 'You already nudged this invite recently. Try again later.',
        )
      }
      // Runs for both replies, since either may change when a row can be nudged. Waiting for the
      // active queries to load again keeps the row at "Sending..." until its new state is there.
      await cache.invalidateQueries({ queryKey: userKeys.referredUsers() })
    } catch (error) {
      showErrorToast(toUserMessage(error, "Couldn't send that reminder. Please try again."))
    }
    setPendingNudgeEmail(null)
  }
  return { pendingNudgeEmail, handleNudgeReferral }
}

interface PastReferralsProps extends ReturnType<typeof useNudge> {
  users: ReferredUser[]
  isLoading: boolean
}

const pill = 'rounded-pill px-2.5 py-1 text-caption font-medium'

export function PastReferrals({
  users,
  isLoading,
  pendingNudgeEmail,
  handleNudgeReferral,
}: PastReferralsProps) {
  if (isLoading) return <p className="py-10 text-center text-ink-soft">Loading past referrals...</p>
  if (users.length === 0) return <p className="py-10 text-center text-ink-soft">No past referrals yet.</p>
  return (
    <ul className="divide-y divide-line">
      {users.map((user) => {
        // Any non-empty value counts, even one that is no valid date.
        const isJoined = Boolean(user.referralRewardGrantedAt)
        const isSending = pendingNudgeEmail === user.email
        const next = user.canNudge ? null : nudgeTime(user.nextReferralNudgeAt)
        // The badge spreads the name into code points, so "🦊 Fox" gives the whole fox and not half
        // of a surrogate pair. An empty name falls back to the email.
        return (
          <li key={user.uid} className="flex items-center gap-3 py-3">
            <span
              aria-hidden
              className="grid size-9 shrink-0 place-items-center rounded-pill bg-accent-soft font-semibold text-accent-strong"
            >
              {[...(user.name || user.email)][0]?.toUpperCase()}
            </span>
            <span className="min-w-0 flex-1">
              <span className="block truncate font-medium text-ink-strong">{user.email}</span>
              <span className={`block text-caption ${isJoined ? 'text-success' : 'text-ink-soft'}`}>
                {describeReferral(user)}
              </span>
            </span>
            {isJoined ? (
              <span className={`${pill} bg-accent-soft text-accent-strong`}>Joined</span>
            ) : (
              <>
                <span className={`${pill} bg-pro-soft text-ink`}>Pending</span>
                <Tooltip text={next && `available after ${next}`} side="top">
                  <span>
                    <Button
                      look="secondary"
                      size="small"
                      disabled={isSending || !user.canNudge}
                      onClick={() => void handleNudgeReferral(user.email)}
                    >
                      {isSending ? 'Sending...' : 'Nudge'}
                    </Button>
                  </span>
                </Tooltip>
              </>
            )}
          </li>
        )
      })}
    </ul>
  )
}
