/*
 * Checks when the banner and the two surveys appear, using a clock that the tests move by hand and
 * settings held in memory. Each check adds to `states` and `activity` through the delayed `store`,
 * and the prompts shown are collected in `sent`. Since counts and quiet times build up from call
 * to call, the order of calls and clock steps within a test matters.
 */
import { beforeEach, describe, expect, it } from 'vitest'
import type { RatingPromptState, UsageActivity } from '../../persistence/settings/rating'
import { createRatingPrompts, type RatingPrompts } from './rating-prompts'

const DAY = 86_400_000

let states: Record<string, RatingPromptState>
let activity: UsageActivity
let now: number
let sent: string[]
let prompts: RatingPrompts

/** A setting that is written a moment later, as a file is. */
const store = <T>(get: () => T, write: (value: T) => void) => ({
  get,
  async set(value: T) {
    // The delay leaves a gap between reading and writing, in which overlapping checks would lose
    // counts if they were not queued.
    await new Promise((next) => setImmediate(next))
    write(value)
    return value
  },
})

beforeEach(() => {
  states = {}
  activity = { activeDayCount: 0, lastActiveDay: '' }
  // Without a zone this is noon in local time, matching the local days that are counted.
  now = Date.parse('2026-03-01T12:00:00')
  sent = []
  prompts = createRatingPrompts({
    now: () => now,
    send: ({ channel }) => sent.push(channel.replace('widget-bridge:show-', '')),
    store: {
      ratingPromptStates: store(
        () => states,
        (next) => {
          states = next
        },
      ),
      usageActivity: store(
        () => activity,
        (next) => {
          activity = next
        },
      ),
    },
  })
})

/**
 * Returns the result of the last use alone; prompts shown by earlier ones can be seen in `sent`.
 */
const use = async (times: number) => {
  let last: string | null = null
  for (let i = 0; i < times; i++) last = await prompts.checkAndMaybeShowRatingPrompt()
  return last
}

describe('the feedback banner', () => {
  it('shows from the eighth use on, at most once a day', async () => {
    // Half of these calls are not triggered and still count as uses, so the next one is the
    // eighth.
    for (let i = 0; i < 7; i++) expect(await prompts.checkAndMaybeShowFeedbackBanner(i % 2 === 0)).toBe(false)
    expect(await prompts.checkAndMaybeShowFeedbackBanner(true)).toBe(true)
    // One hour later is within the 24 hours of quiet; the next step makes it 25.
    now += DAY / 24
    expect(await prompts.checkAndMaybeShowFeedbackBanner(true)).toBe(false)
    now += DAY
    expect(await prompts.checkAndMaybeShowFeedbackBanner(true)).toBe(true)
    expect(states.quickFeedback).toMatchObject({
      successfulUseCount: 10,
      lastActionAt: new Date(now).toISOString(),
    })
  })
})

describe('the surveys', () => {
  it('come after enough use on enough days, one at a time', async () => {
    // The csat survey has its 15 uses but one active day of the three it needs, and nps is still
    // short of 20.
    expect(await use(15)).toBeNull()
    now += DAY
    expect(await use(4)).toBeNull()
    now += DAY
    // The twentieth use on the third day makes both due. The csat survey goes first, and nps keeps
    // its count for the next use.
    expect(await use(1)).toBe('csat')
    expect(states.nps).toMatchObject({ successfulUseCount: 20, shown: false })
    expect(await use(1)).toBe('nps')
    expect(await use(5)).toBeNull()
    expect(sent).toEqual(['csat-survey', 'nps-survey'])
  })

  it('are quiet for two weeks after an answer, which its dismissal does not undo', async () => {
    await prompts.recordRatingPromptAction('csat', true)
    // Taking the answer clears it, so the second call gives false.
    expect([prompts.takeRatingPromptAnswered('csat'), prompts.takeRatingPromptAnswered('csat')]).toEqual([
      true,
      false,
    ])
    // Uses in the quiet time are not saved up: the count stays at 0.
    await use(30)
    expect(states.csat).toMatchObject({ successfulUseCount: 0 })
    // Exactly 14 days later the quiet time is over, and this use counts as the first.
    now += 14 * DAY
    await use(1)
    expect(states.csat).toMatchObject({ successfulUseCount: 1 })
  })

  it('heed what another installation has asked, if it was later', async () => {
    // The earlier date and the unreadable one that follow must both leave this one in place.
    await prompts.seedRatingPromptAction('csat', '2026-02-28')
    await prompts.seedRatingPromptAction('csat', '2026-02-01')
    await prompts.seedRatingPromptAction('csat', 'soon')
    expect(states.csat?.lastActionAt).toBe('2026-02-28T00:00:00.000Z')
  })
})

it('loses no count when checks overlap', async () => {
  await Promise.all([
    prompts.checkAndMaybeShowFeedbackBanner(true),
    prompts.checkAndMaybeShowRatingPrompt(),
    prompts.checkAndMaybeShowFeedbackBanner(true),
  ])
  // The entries stand in the order in which they were first written: the banner with its two
  // checks, then csat and nps with one each.
  expect(Object.values(states).map((state) => state.successfulUseCount)).toEqual([2, 1, 1])
  expect(activity).toEqual({ activeDayCount: 1, lastActiveDay: '2026-03-01' })
})
