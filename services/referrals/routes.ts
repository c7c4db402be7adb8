/*
 * Lets an account invite people, and rewards it once a guest has used enough credits. A host's
 * link carries a code made from the account's id; accepting that code ties the new account to its
 * host and grants the welcome credits. The host's reward is not paid when the guest uses credits,
 * but when the host next lists the guests or reminds that one. Guests and invites live in two
 * tables, and the invites serve only to limit how many are sent.
 */
import type { Database } from 'better-sqlite3'
import { DAY_MS } from '../../shared/durations'
import type { Auth, Mail } from '../auth/auth'
import type { Ledger } from '../credits/ledger'
import { json, ok, type Routes, refuse, text } from '../http/routes'

/** What a guest begins with. */
const WELCOME_CREDITS = 5000
/** What the host earns once the guest has used so many credits. */
const REWARD_CREDITS = 2000
const USED_FOR_REWARD = 500
const DAYS_BETWEEN_NUDGES = 7
const INVITES_A_DAY = 10

/**
 * The userId is the primary key, so an account is the guest of one host at most. The last two
 * times stay null until the reward is paid or a reminder is sent.
 */
interface Guest {
  userId: string
  hostId: string
  referredAt: string
  rewardedAt: string | null
  nudgedAt: string | null
}

interface ReferralOptions {
  db: Database
  auth: Auth
  ledger: Ledger
  url: string
  sendMail(mail: Mail): void
  now(): number
}

export function createReferrals({ db, auth, ledger, url, sendMail, now }: ReferralOptions) {
  db.exec(`
    create table if not exists guests (
      userId text primary key, hostId text not null, referredAt text not null, rewardedAt text, nudgedAt text);
    create table if not exists invites (hostId text not null, email text not null, at text not null);
  `)
  const guestsOf = db.prepare<[string], Guest>(
    'select * from guests where hostId = ? order by referredAt desc',
  )
  const isoNow = (): string => new Date(now()).toISOString()
  // Adds up all charges since 1970 anew on each call, as no running total is kept here.
  const usedBy = (userId: string): number =>
    ledger.chargesSince(userId, new Date(0)).reduce((total, charge) => total + charge.credits, 0)

  // The code is the account's id in a shorter alphabet, so that it needs no table.
  const codeOf = (userId: string): string => BigInt(`0x${userId}`).toString(36)
  // Reverses codeOf. An id ending in ff with zeros before it is 255, which makes the code 73; 7 *
  // 36 + 3 is 255 again, and padding restores the zeros that the number lost. A code that leads to
  // no account gives null.
  function hostOf(code: string): string | null {
    // An id of 24 hex digits needs 19 characters at most. Anything longer than 20, or with
    // capitals, is turned down before the arithmetic.
    if (!/^[0-9a-z]{1,20}$/.test(code)) return null
    const id = [...code].reduce((value, digit) => value * 36n + BigInt(parseInt(digit, 36)), 0n)
    const userId = id.toString(16).padStart(24, '0')
    return auth.nameOf(userId) ? userId : null
  }
  const linkOf = (userId: string): string => `${url}/r?${codeOf(userId)}`

  // Pays the host at the first look after the guest has used 500 credits, and returns the time of
  // the reward or null. It goes by the rewardedAt it is handed, so the guest must be freshly read:
  // a row from before the payment would be paid for again.
  function reward(guest: Guest): string | null {
    if (guest.rewardedAt || usedBy(guest.userId) < USED_FOR_REWARD) return guest.rewardedAt
    const rewardedAt = isoNow()
    db.prepare('update guests set rewardedAt = ? where userId = ?').run(rewardedAt, guest.userId)
    ledger.grant(guest.hostId, REWARD_CREDITS)
    return rewardedAt
  }

  function guestCard(guest: Guest) {
    // Null for a guest who was never reminded, which allows a reminder at once.
    const next = guest.nudgedAt && new Date(Date.parse(guest.nudgedAt) + DAYS_BETWEEN_NUDGES * DAY_MS)
    // Has to come before canNudge is worked out: a guest who has just brought the reward needs no
    // more reminders. So building a card can itself grant credits.
    const rewardedAt = reward(guest)
    return {
      uid: `user_${guest.userId}`,
      email: auth.emailOf(guest.userId),
      name: auth.nameOf(guest.userId),
      wordsUsed: usedBy(guest.userId),
      referredAt: guest.referredAt,
      referralRewardGrantedAt: rewardedAt,
      lastReferralNudgedAt: guest.nudgedAt,
      nextReferralNudgeAt: next ? next.toISOString() : null,
      canNudge: !rewardedAt && (!next || next.getTime() <= now()),
    }
  }

  const routes: Routes = {
    'POST /user/referral-code': ({ account }) => ok({ referralCode: codeOf(account.id) }),

    'GET /referrals/referred-users': ({ account }) => ok(guestsOf.all(account.id).map(guestCard)),

    'POST /referrals/nudge': ({ account, body }) => {
      // Searches only the account's own guests, so nobody can remind those of another host.
      const guest = guestsOf.all(account.id).find(({ userId }) => userId === auth.idOf(text(body.email)))
      if (!guest) return refuse(404, 'This person did not join by your invitation.')
      // This refuses a guest reminded less than seven days ago and also one whose reward is
      // already paid.
      if (!guestCard(guest).canNudge) return refuse(429, 'You can remind this person again later.')
      const nudgedAt = isoNow()
      db.prepare('update guests set nudgedAt = ? where userId = ?').run(nudgedAt, guest.userId)
      // The row was read before the update, so the new time is put into a copy. The answer then
      // shows the next reminder seven days ahead.
      const card = guestCard({ ...guest, nudgedAt })
      sendMail({ to: card.email, subject: `${account.name} reminds you of Wembrix`, link: url })
      return ok(card, 'Reminder sent.')
    },

    'POST /referrals/invite': ({ account, body }) => {
      const email = text(body.email).toLowerCase()
      if (!/^[^@\s]+@[^@\s]+\.[^@\s]+$/.test(email)) return refuse(400, 'Enter a valid e-mail address.')
      if (auth.idOf(email)) return refuse(409, 'This person already uses Wembrix.')
      // A window of the last 24 hours, not a calendar day. ISO times of equal length sort as text
      // in the order of time, so the query can compare them directly.
      const since = new Date(now() - DAY_MS).toISOString()
      const { sent } = db
        .prepare<[string, string], { sent: number }>(
          'select count(*) as sent from invites where hostId = ? and at > ?',
        )
        .get(account.id, since)!
      if (sent >= INVITES_A_DAY) return refuse(429, 'That is enough for today. Invite more people tomorrow.')
      db.prepare('insert into invites values (?, ?, ?)').run(account.id, email, isoNow())
      const referralUrl = linkOf(account.id)
      sendMail({ to: email, subject: `${account.name} invites you to Wembrix`, link: referralUrl })
      // The invitation just sent is not in the count: with 3 before it, 10 - 3 - 1 leaves 6.
      const invitesRemainingToday = INVITES_A_DAY - sent - 1
      return ok({ email, credits: REWARD_CREDITS, referralUrl, invitesRemainingToday }, 'Invitation sent.')
    },

    // Called by the registration page when somebody came by an invitation.
    'POST /referrals/accept': ({ account, body }) => {
      const hostId = hostOf(text(body.code))
      if (!hostId || hostId === account.id) return refuse(400, 'This invitation is not valid.')
      // Whoever is a guest already keeps the first host: the insert is ignored, changes is 0 and
      // no second welcome is granted. The answer is the same either way.
      const { changes } = db
        .prepare('insert or ignore into guests values (?, ?, ?, null, null)')
        .run(account.id, hostId, isoNow())
      if (changes > 0) ledger.grant(account.id, WELCOME_CREDITS)
      return json({ ok: true })
    },
  }
  return { routes, hostOf }
}
