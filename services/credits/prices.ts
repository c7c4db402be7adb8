// What an action costs. The figures are those of the application's own estimate.

import { MIN_CREDITS_PER_REQUEST as MINIMUM, PROMPT_ENHANCE_MULTIPLIER } from '../../shared/credits/balance'
import { type BillingMode, CREDITS_PER_WORD, creditsPerMinute } from '../../shared/credits/talk-time'

export type Mode = BillingMode
export type Job = 'dictation' | 'command' | 'polish' | 'prompt'

export interface Price {
  credits: number
  /** Whether the daily pool pays first; otherwise only the wallet pays. */
  dailyFirst: boolean
}

export const CREDITS_PER_MINUTE = {
  creditsPerMinute: creditsPerMinute('pro'),
  everydayCreditsPerMinute: creditsPerMinute('everyday'),
}

export function priceOf(job: Job, mode: Mode, words: number): Price {
  if (words === 0) return { credits: 0, dailyFirst: true }
  if (job === 'polish') return { credits: MINIMUM.everyday, dailyFirst: true }
  if (job === 'prompt') return { credits: Math.ceil(words * PROMPT_ENHANCE_MULTIPLIER), dailyFirst: true }
  const dailyFirst = mode === 'everyday'
  if (job === 'command') return { credits: MINIMUM[mode], dailyFirst }
  return { credits: Math.max(MINIMUM[mode], Math.ceil(words * CREDITS_PER_WORD[mode])), dailyFirst }
}

/** Seconds of Pro dictation that so many credits buy; dividing first keeps it equal to the application's. */
export const talkTimeSeconds = (credits: number): number =>
  (Math.max(0, credits) / CREDITS_PER_MINUTE.creditsPerMinute) * 60
