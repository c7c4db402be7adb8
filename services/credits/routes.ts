/*
 * Answers a signed-in account's questions about its credits and its use; no handler here books a
 * charge. Handlers ask the ledger for the charges since the start of the week or since 1970 and
 * add them up in memory with sum. Balances come from the wallet as it stands now, not from those
 * charges. Talk time is worked out from words at WORDS_PER_MINUTE, not from measured seconds.
 * Three of the routes share week, which turns the present into the bounds of the current week.
 */
import { DEFAULT_DAILY_LIMIT } from '../../shared/credits/balance'
import { WORDS_PER_MINUTE } from '../../shared/credits/talk-time'
import { DAY_MS } from '../../shared/durations'
import { ok, type Routes } from '../http/routes'
import { type BookedCharge, type Ledger, startOfDay, startOfWeek } from './ledger'
import { walletOf } from './pools'
import { CREDITS_PER_MINUTE, type Job, type Mode, talkTimeSeconds } from './prices'

/**
 * The typing speed that dictation is compared with in the time saved: 400 words count as 10
 * minutes of typing.
 */
const TYPED_WORDS_PER_MINUTE = 40
/** So much talk time unlocks Wembrix Notes. */
const MINUTES_FOR_NOTES = 30

const sum = (charges: BookedCharge[], of: (charge: BookedCharge) => number): number =>
  charges.reduce((total, charge) => total + of(charge), 0)

/**
 * The part of one charge that the daily pool did not pay, the counterpart of walletOf for a whole
 * wallet.
 */
const wallet = (charge: BookedCharge): number => charge.trial + charge.paid

export function creditRoutes(ledger: Ledger, now: () => number): Routes {
  const week = () => {
    const start = startOfWeek(now())
    // The last millisecond that still belongs to the week, so that it does not overlap the next
    // one. The resetAt of the daily pool is one millisecond later.
    const end = new Date(start.getTime() + 7 * DAY_MS - 1)
    return { start, weekStartDate: start.toISOString(), weekEndDate: end.toISOString() }
  }

  return {
    'GET /usage/': ({ account }) => {
      const own = ledger.wallet(account.id)
      const { start, ...dates } = week()
      const thisWeek = ledger.chargesSince(account.id, start)
      const today = startOfDay(now())
      // Compares times as text, which gives the right order because ISO strings in UTC sort by
      // time. Filtering the week is enough as long as the day begins no earlier than the week
      // does.
      const todays = thisWeek.filter((charge) => charge.at >= today.toISOString())
      const everything = ledger.chargesSince(account.id, new Date(0))
      // Can be negative. The debt shows in balance and isOverdrawn, but the totals count it as
      // zero, so that it does not eat into the daily credits: 500 daily and a balance of -20 leave
      // a total of 500, not 480.
      const balance = walletOf(own)
      const total = own.daily + Math.max(0, balance)
      return ok({
        ...dates,
        subscription: account.fields.plan ?? 'free',
        sttHoursUsed: sum(thisWeek, (charge) => charge.words) / WORDS_PER_MINUTE / 60,
        requests: thisWeek.length,
        usedWords: sum(thisWeek, (charge) => charge.words),
        remainingWords: total,
        credits: {
          balance,
          wordsAvailable: Math.max(0, balance),
          planWordsRemaining: own.daily,
          creditWordsAvailable: Math.max(0, balance),
          totalWordsRemaining: total,
          isOverdrawn: balance < 0,
          talkTimeSeconds: talkTimeSeconds(balance),
        },
        rates: CREDITS_PER_MINUTE,
        billing: {
          daily: {
            limit: DEFAULT_DAILY_LIMIT,
            remaining: own.daily,
            usedToday: sum(todays, (charge) => charge.daily),
            resetAt: new Date(start.getTime() + 7 * DAY_MS).toISOString(),
          },
          credits: {
            balance: Math.max(0, own.paid),
            rawBalance: own.paid,
            overdrawnBy: Math.max(0, -own.paid),
            usedToday: sum(todays, (charge) => charge.paid),
            lifetimePurchased: own.purchased,
            lifetimeUsed: sum(everything, (charge) => charge.paid),
          },
          trial: {
            totalGranted: own.trialGranted,
            balance: own.trial,
            expiresAt: own.trialExpiresAt,
            isActive: own.trial > 0,
          },
        },
      })
    },

    'GET /credits/transactions/current-week': ({ account }) => {
      const { start, ...dates } = week()
      const charges = ledger.chargesSince(account.id, start)
      const own = ledger.wallet(account.id)
      const funding = (credits: (charge: BookedCharge) => number) => {
        // Leaves out charges to which this pool gave nothing, which also keeps charges of zero
        // credits out of the division below. A take of 100 words for 50 credits, 30 of them daily
        // and 20 from the wallet, counts as 60 words under quota and 40 under wallet, but as one
        // transaction under both.
        const from = charges.filter((charge) => credits(charge) > 0)
        return {
          unitsUsed: sum(from, credits),
          creditsUsed: sum(from, credits),
          // The take that emptied the daily pool was paid by the wallet, too: each counts its share of the words.
          rawWords: Math.round(sum(from, (charge) => (charge.words * credits(charge)) / charge.credits)),
          transactions: from.length,
        }
      }
      // Groups by the mode of the take, not by the pool that paid, so an everyday take paid by the
      // wallet still counts as everyday. The remaining credits are handed in and passed on
      // unchanged.
      const mode = (name: Mode, remainingCredits: number) => {
        const of = charges.filter((charge) => charge.mode === name)
        const creditsUsed = sum(of, (charge) => charge.credits)
        return {
          creditsUsed,
          wordsUsed: sum(of, (charge) => charge.words),
          transactions: of.length,
          remainingCredits,
        }
      }
      const creditsUsed = sum(charges, (charge) => charge.credits)
      const words = sum(charges, (charge) => charge.words)
      return ok({
        ...dates,
        totalCredits: own.daily + walletOf(own),
        totalCreditsUsedThisWeek: creditsUsed,
        totalWordsUsedThisWeek: words,
        totalUnitsUsedThisWeek: creditsUsed,
        totalRawWordsThisWeek: words,
        byFunding: { quota: funding((charge) => charge.daily), wallet: funding(wallet) },
        byMode: { pro_stt: mode('pro', walletOf(own)), everyday: mode('everyday', own.daily) },
      })
    },

    'GET /credits/usage-breakdown': ({ account }) => {
      const { start, ...dates } = week()
      const charges = ledger.chargesSince(account.id, start)
      const total = sum(charges, (charge) => charge.words)
      // Percentage of the week's words with one decimal: 1 word of 3 gives 33.3. Without a job it
      // covers the whole mode. Prompt jobs count in the total but have no figure of their own, so
      // the six percentages can add up to less than 100. A week without words gives 0 instead of
      // NaN.
      const share = (mode: Mode, job?: Job): number => {
        const of = charges.filter((charge) => charge.mode === mode && (!job || charge.job === job))
        return total === 0 ? 0 : Math.round((sum(of, (charge) => charge.words) / total) * 1000) / 10
      }
      return ok({
        ...dates,
        totalWordsUsed: total,
        percentages: {
          dictation_everyday: share('everyday', 'dictation'),
          dictation_pro_stt: share('pro', 'dictation'),
          command_everyday: share('everyday', 'command'),
          command_pro_stt: share('pro', 'command'),
          polish_everyday: share('everyday', 'polish'),
          polish_pro_stt: share('pro', 'polish'),
        },
        distribution: { everyday: share('everyday'), pro_stt: share('pro') },
      })
    },

    'GET /user/notes-eligibility': ({ account }) => {
      const words = sum(ledger.chargesSince(account.id, new Date(0)), (charge) => charge.words)
      // Rounded down before it is compared, so 29.9 minutes are not yet enough. The percentage is
      // rounded down as well: 20 of 30 minutes give 66.
      const usedMinutes = Math.floor(words / WORDS_PER_MINUTE)
      return ok({
        gated: true,
        eligible: usedMinutes >= MINUTES_FOR_NOTES,
        requiredMinutes: MINUTES_FOR_NOTES,
        usedMinutes,
        remainingMinutes: Math.max(0, MINUTES_FOR_NOTES - usedMinutes),
        percent: Math.min(100, Math.floor((usedMinutes / MINUTES_FOR_NOTES) * 100)),
      })
    },

    'GET /user/stats': ({ account }) => {
      const charges = ledger.chargesSince(account.id, new Date(0))
      const words = sum(charges, (charge) => charge.words)
      // Speaking time, which is taken off the typing time of the same words to get the time saved.
      // Both stay unrounded until they are seconds.
      const minutes = words / WORDS_PER_MINUTE
      return ok({
        totalRawCount: words,
        totalProcessCount: words,
        durationInSeconds: Math.round(minutes * 60),
        totalTimeSavedInSeconds: Math.round((words / TYPED_WORDS_PER_MINUTE - minutes) * 60),
        sessions: charges.length,
        appUsed: new Set(charges.map((charge) => charge.app)).size,
      })
    },
  }
}
