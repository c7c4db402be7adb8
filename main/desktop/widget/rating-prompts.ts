// When the widget may ask for an opinion: a small banner after a paste, and two surveys, each after enough use
// and never twice within its quiet time.

import { DAY_MS, HOUR_MS } from '../../../shared/durations'
import { localDay } from '../../../shared/local-time'
import { createQueue } from '../../../shared/queue'
import type { RatingPromptState } from '../../persistence/settings/rating'
import type { DeviceSettings } from '../../persistence/settings/settings'
import { WIDGET_BRIDGE_CHANNELS } from './channels'
import type { MessageToWidget } from './messages'

export type RatingPromptStore = Pick<DeviceSettings, 'ratingPromptStates' | 'usageActivity'>

/**
 * The key shares one record with the survey ids, so it must differ from them.
 */
const QUICK_FEEDBACK = { key: 'quickFeedback', triggerUseCount: 8, cooldownHours: 24 }

/**
 * The order matters: when both surveys are due on the same use, the first one listed is shown.
 */
const RATING_PROMPTS = {
  csat: {
    triggerUseCount: 15,
    cooldownDays: 14,
    minActiveDays: 3,
    showChannel: WIDGET_BRIDGE_CHANNELS.SHOW_CSAT_SURVEY,
  },
  nps: {
    triggerUseCount: 20,
    cooldownDays: 14,
    minActiveDays: 0,
    showChannel: WIDGET_BRIDGE_CHANNELS.SHOW_NPS_SURVEY,
  },
} as const
type RatingPromptId = keyof typeof RATING_PROMPTS

/**
 * Shared by all prompts without a stored state, so it is spread into new objects and not changed
 * itself.
 */
const EMPTY_PROMPT_STATE: RatingPromptState = { successfulUseCount: 0, shown: false }

/**
 * Lists the ids by hand, so a new survey has to be added here as well.
 */
export const isRatingPromptId = (value: unknown): value is RatingPromptId =>
  value === 'csat' || value === 'nps'

/**
 * With no earlier action Date.parse('') gives NaN, the comparison is false and nothing is quiet.
 * The end is exclusive: after exactly `ms` the prompt may come again.
 */
const isQuiet = (lastActionAt: string | undefined, now: number, ms: number): boolean =>
  now - Date.parse(lastActionAt ?? '') < ms

interface RatingPromptDeps {
  store: RatingPromptStore
  send(message: MessageToWidget): void
  now?(): number
}

export type RatingPrompts = ReturnType<typeof createRatingPrompts>

export function createRatingPrompts({ store, send, now = Date.now }: RatingPromptDeps) {
  /** Tells the dismissal that follows an answer that the answer was recorded. */
  const answered: Record<RatingPromptId, boolean> = { csat: false, nps: false }

  // Banner check, survey check and answers overlap and rewrite the same files: each works on what the one before
  // it has stored.
  const changes = createQueue()

  // Reads, changes and stores the states as one step of the queue, and resolves after the write.
  // The copy is shallow, so `work` must replace an entry instead of changing it in place.
  const update = <T>(work: (states: Record<string, RatingPromptState>) => T): Promise<T> =>
    changes.run(async () => {
      const states = { ...store.ratingPromptStates.get() }
      const result = work(states)
      await store.ratingPromptStates.set(states)
      return result
    })

  // Gives the number of local calendar days with a use, today included. The first use of a day
  // raises it, and later ones on that day return it as stored.
  const countActiveDay = (): Promise<number> =>
    changes.run(async () => {
      const { activeDayCount, lastActiveDay } = store.usageActivity.get()
      const today = localDay(new Date(now()))
      if (today === lastActiveDay) return activeDayCount
      await store.usageActivity.set({ activeDayCount: activeDayCount + 1, lastActiveDay: today })
      return activeDayCount + 1
    })

  return {
    /** Counts a use, and shows the banner when one may be shown. */
    async checkAndMaybeShowFeedbackBanner(triggered: boolean): Promise<boolean> {
      const show = await update((states) => {
        const { successfulUseCount, lastActionAt } = states[QUICK_FEEDBACK.key] ?? EMPTY_PROMPT_STATE
        const count = successfulUseCount + 1
        const quiet = isQuiet(lastActionAt, now(), QUICK_FEEDBACK.cooldownHours * HOUR_MS)
        // An untriggered use raises the count too, but cannot show the banner. From the eighth use
        // on, the quiet time alone holds back a triggered one, as the count is not reset.
        const due = triggered && count >= QUICK_FEEDBACK.triggerUseCount && !quiet
        // Showing the banner is itself the action that starts the 24 hours; otherwise the earlier
        // time is carried over.
        const actionAt = due ? new Date(now()).toISOString() : lastActionAt
        states[QUICK_FEEDBACK.key] = {
          successfulUseCount: count,
          shown: false,
          ...(actionAt && { lastActionAt: actionAt }),
        }
        return due
      })
      // Sent after the state is stored, so a failed write rejects and no banner appears.
      if (show) send({ channel: WIDGET_BRIDGE_CHANNELS.SHOW_POST_PASTE_FEEDBACK })
      return show
    },

    /** Counts a use for both surveys and shows at most one of them. */
    async checkAndMaybeShowRatingPrompt(): Promise<RatingPromptId | null> {
      // Finished before the surveys are judged, so that today already counts towards
      // minActiveDays.
      const activeDays = await countActiveDay()
      const shown = await update((states) => {
        let due: RatingPromptId | null = null
        for (const id of Object.keys(RATING_PROMPTS) as RatingPromptId[]) {
          const { triggerUseCount, cooldownDays, minActiveDays } = RATING_PROMPTS[id]
          const state = states[id] ?? EMPTY_PROMPT_STATE
          // Skips the counting as well: a survey that has been shown, or is in its quiet time,
          // gathers no uses. Being shown ends when recordRatingPromptAction resets the state.
          if (state.shown || isQuiet(state.lastActionAt, now(), cooldownDays * DAY_MS)) continue
          const successfulUseCount = state.successfulUseCount + 1
          // A survey that has to wait for the other still stores its raised count, so at 20 uses
          // nps stays due and can come on the next one.
          const show = !due && successfulUseCount >= triggerUseCount && activeDays >= minActiveDays
          states[id] = { ...state, successfulUseCount, shown: show }
          if (show) due = id
        }
        return due
      })
      if (shown) {
        // Clears an answer left from an earlier showing, which would otherwise be taken for an
        // answer to this one.
        answered[shown] = false
        send({ channel: RATING_PROMPTS[shown].showChannel })
      }
      return shown
    },

    /** What another installation of the same account has already asked keeps this one quiet too. */
    async seedRatingPromptAction(prompt: RatingPromptId, isoDate: string): Promise<void> {
      const date = Date.parse(isoDate)
      if (Number.isNaN(date)) return
      await update((states) => {
        const state = states[prompt] ?? EMPTY_PROMPT_STATE
        // The later date wins. Without a stored action the comparison with NaN is false, and the
        // new date is taken.
        if (Date.parse(state.lastActionAt ?? '') >= date) return
        // Moves the quiet time alone; the count and the shown flag stay as they are.
        states[prompt] = { ...state, lastActionAt: new Date(date).toISOString() }
      })
    },

    async recordRatingPromptAction(prompt: RatingPromptId, wasAnswered: boolean): Promise<void> {
      // Set before the wait for the store, so that a dismissal arriving meanwhile already finds
      // it.
      answered[prompt] = wasAnswered
      await update((states) => {
        // Starts over with a count of 0 and not shown, and begins the 14 days of quiet, whether
        // the survey was answered or dismissed.
        states[prompt] = { ...EMPTY_PROMPT_STATE, lastActionAt: new Date(now()).toISOString() }
      })
    },

    // Reads the flag and clears it, so one answer vouches for a single dismissal.
    takeRatingPromptAnswered(prompt: RatingPromptId): boolean {
      const was = answered[prompt]
      answered[prompt] = false
      return was
    },

    // Passes over counts, active days and quiet time, and stores nothing, so the regular schedule
    // goes on unchanged.
    forceShowRatingPrompt(prompt: RatingPromptId): void {
      answered[prompt] = false
      send({ channel: RATING_PROMPTS[prompt].showChannel })
    },
  }
}
