/*
 * Answers two requests for a signed-in person's insights: their activity, and the fixes of the
 * current month. Both make a local clock from the time zone in a request header and ask it which
 * day or month it is now. Rows from the store are then shaped into the figures of the answer.
 */
import { TIMEZONE_HEADER } from '../../shared/backend/request'
import { ok, type Routes, type SignedInCall } from '../http/routes'
import { activityOf } from './activity'
import { createLocalTime, isTimeZone, startOfMonth } from './calendar'
import type { CountedFix, InsightsStore } from './store'

/** Fillers that are now and then meant as words. */
const AMBIGUOUS = /^(?:like|so|well|you know|i mean)$/i

const total = (fixes: CountedFix[]): number => fixes.reduce((sum, { count }) => sum + count, 0)

export function insightsRoutes(insights: InsightsStore, now: () => number): Routes {
  // A zone that Intl does not know falls back to UTC instead of failing the call.
  function localTimeOf({ headers }: SignedInCall) {
    const zone = String(headers[TIMEZONE_HEADER] ?? '')
    return createLocalTime(isTimeZone(zone) ? zone : 'UTC')
  }

  return {
    'GET /user/activity': (call) => {
      const localTime = localTimeOf(call)
      // Reads from the epoch on, since totals and streaks need the whole history.
      return ok(activityOf(insights.since(call.account.id, new Date(0)), localTime, localTime(now()).day))
    },

    'GET /transcription/insights/fixes': (call) => {
      const localTime = localTimeOf(call)
      const month = localTime(now()).day.slice(0, 7)
      const fixes = insights.fixesSince(call.account.id, startOfMonth(month, localTime))
      // Filtering keeps the store's order, most frequent first, so the top lists need no sort.
      const fillers = fixes.filter(({ kind }) => kind === 'filler')
      const replaced = fixes.filter(({ kind }) => kind === 'dictionary')
      return ok({
        fillerWords: {
          total: total(fillers),
          top: fillers.map(({ said, count }) => ({ word: said, count, ambiguous: AMBIGUOUS.test(said) })),
        },
        dictionaryFixes: {
          total: total(replaced),
          top: replaced.map(({ said, written, count }) => ({ from: said, to: written, count })),
        },
      })
    },
  }
}
