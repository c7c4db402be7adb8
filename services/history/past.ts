// What somebody dictated in the months before today: the same each time, but always up to yesterday.

import { countWords } from '../../shared/credits/balance'
import { WORDS_PER_MINUTE } from '../../shared/credits/talk-time'
import { DAY_MS, HOUR_MS } from '../../shared/durations'
import type { Ledger } from '../credits/ledger'
import type { InsightsStore } from '../insights/store'
import { restyle, type Speaker } from '../restyle/restyle'
import { traitsOf } from '../restyle/traits'
import { findFillers } from '../restyle/words'
import { startingStyles } from '../styles/catalogue'
import type { HistoryStore } from './store'

/**
 * How many days back the takes begin. It also sets the pace at which they become more frequent.
 */
const DAYS = 130
/** Older takes are counted, but their words are no longer kept. */
const DAYS_KEPT = 45

/**
 * An application with things said in it, as raw speech without punctuation or capitals. The style
 * has to be the label of one of the starting styles, because seedPast looks it up and counts on
 * finding it.
 */
interface Place {
  app: string
  packageId: string
  domain?: string
  style: string
  said: string[]
}

const places: Place[] = [
  {
    app: 'Geary',
    packageId: 'org.gnome.geary',
    style: 'Email',
    said: [
      'hi sam um thanks for the draft i read it on the train and the second chapter is much clearer now can you send me the numbers for march before friday',
      'hello maria we would like to move the review to thursday at ten because the new build is not ready yet please let me know if that works for you',
      'hi there uh just a quick note that the invoice for november is attached and the next one will follow in the first week of january',
      'hi jonas thank you for the long call yesterday i wrote down the three open points and will get back to you with a proposal on monday',
      'hello team the office stays closed between the holidays please put your plans for the first week into the calendar',
    ],
  },
  {
    app: 'Mattermost',
    packageId: 'com.mattermost.desktop',
    style: 'Friendly',
    said: [
      'i just pushed the fix for the search field can somebody have a look',
      'um we are ten minutes late but the demo works',
      'great work everybody the new onboarding feels so much lighter',
      'does anyone know where the old icons went',
      'lunch at half past twelve',
      'the build is green again it was only the missing package',
      'i will be offline for an hour please call me if anything breaks',
      'uh could you share your screen later so that i can see the flicker too',
    ],
  },
  {
    app: 'LibreOffice Writer',
    packageId: 'libreoffice-writer',
    style: 'Professional',
    said: [
      'the study shows that people speak three times as fast as they type and that they correct less when they see their words at once',
      'we recommend to start with a small group of twenty people um to collect their feedback for two weeks and to decide after that',
      'in the second quarter the number of support requests went down by a third which is mostly due to the new search',
      'this chapter describes how the three parts work together and what happens when one of them can not be reached',
    ],
  },
  {
    app: 'Text Editor',
    packageId: 'org.gnome.TextEditor',
    style: 'Neutral',
    said: [
      'buy milk bread and a birthday card for lena',
      'idea for the talk begin with the story of the broken microphone and end with the live demo',
      'questions for tomorrow who owns the release how do we tell the customers and what do we do if it rains',
      'um remember to ask the landlord about the heating',
    ],
  },
  {
    app: 'Firefox',
    packageId: 'firefox',
    domain: 'chat.assistant.example',
    style: 'Concise',
    said: [
      'explain the difference between a process and a thread to somebody who has never written a program and give one example from daily life',
      'write a test for a function that splits a text into sentences and include abbreviations and numbers with a point',
      'uh compare these two plans in a table with the columns price risk and time',
    ],
  },
]

/** Numbers between 0 and 1 that look like chance and are the same every time. */
function createDice(seed: number) {
  // Each call moves this state on, so a number depends on the seed and on how many were drawn
  // before it.
  let state = seed
  return (): number => {
    state = (state + 0x6d2b79f5) | 0
    let mixed = Math.imul(state ^ (state >>> 15), 1 | state)
    mixed = (mixed + Math.imul(mixed ^ (mixed >>> 7), 61 | mixed)) ^ mixed
    // The shift by zero makes the 32 bits unsigned, so the division gives 0 or more and always
    // less than 1. That keeps the index in oneOf inside its list.
    return ((mixed ^ (mixed >>> 14)) >>> 0) / 2 ** 32
  }
}

interface PastDeps {
  history: HistoryStore
  insights: InsightsStore
  ledger: Ledger
  now(): number
}

/**
 * Walks from the oldest day to yesterday, draws the takes of each day and hands them to insights,
 * ledger and history. Every choice comes from one row of dice, so an added, removed or moved draw
 * changes all takes after it. Call it once for an account: a second call would add another set of
 * results to takes that are already kept.
 */
export function seedPast(userId: string, speaker: Speaker, deps: PastDeps): void {
  const { history, insights, ledger, now } = deps
  const dice = createDice(7)
  // Needs a list that is not empty. With five places, a draw of 0.79 gives 3.95 and so the fourth
  // place.
  const oneOf = <T>(items: T[]): T => items[Math.floor(dice() * items.length)]!
  // Midnight in UTC. As the loop ends at one day ago, no take falls on the current UTC day.
  const today = Math.floor(now() / DAY_MS) * DAY_MS

  for (let ago = DAYS; ago >= 1; ago--) {
    const day = today - ago * DAY_MS
    const weekday = new Date(day).getUTCDay()
    const isWeekend = weekday === 0 || weekday === 6
    // People get into the habit: more and more takes, and none of the last days without one.
    const wish = (isWeekend ? 1 : 5) * (1.4 - ago / DAYS)
    // The wish is the average and twice the wish the upper end. On a weekday 130 days ago it is 5
    // * 0.4 = 2, so 0 to 4 takes; 13 days ago it is 5 * 1.3 = 6.5, so up to 13. The last eight
    // days get at least one.
    const takes = Math.max(ago < 9 ? 1 : 0, Math.round(wish * 2 * dice()))
    for (let take = 0; take < takes; take++) {
      const place = oneOf(places)
      const words = oneOf(place.said)
      // Between 8:00 and just before 17:00 UTC. Each take draws its own time, so the takes of one
      // day are not made in order of time.
      const at = new Date(day + (8 + 9 * dice()) * HOUR_MS).toISOString()
      const { app, packageId, domain = '' } = place
      const count = countWords(words)
      insights.note(
        userId,
        { at, words: count, seconds: (count / WORDS_PER_MINUTE) * 60, app, packageId, domain },
        findFillers(words).map((said) => ({ kind: 'filler', said, written: '' })),
      )
      // What matters is worth Pro.
      const mode = ['Email', 'Professional'].includes(place.style) ? 'pro' : 'everyday'
      // Goes by the place of the take within its day: two dictations, a command, a polish, then
      // again from the start. A day with one or two takes has dictations alone.
      const job = (['dictation', 'dictation', 'command', 'polish'] as const)[take % 4]!
      ledger.chargePast(userId, at, { job, mode, words: count, app })
      // Has to stay behind the insights and the ledger, which count takes of any age. No dice are
      // drawn below, so changing DAYS_KEPT does not alter which takes are made. Day 45 itself is
      // still kept.
      if (ago > DAYS_KEPT) continue
      const style = startingStyles.find(({ label }) => label === place.style)!
      const processText = restyle(words, traitsOf(style.label, style.promptDescription), speaker)
      // Unique within one account, because no two takes share both day and number. Other accounts
      // may have the same uid, as the history tells takes apart by account and uid together.
      const uid = `transcription_past_${ago}_${take}`
      history.keep(userId, { uid, at, appName: app, packageId, platform: 'linux', type: 'dictate' }, [
        { toneName: style.label, processText, at },
      ])
    }
  }
}
