/** What an action costs, by the same table as the application's own estimate. */

export type Mode = 'pro' | 'everyday'
export type Job = 'dictation' | 'command' | 'polish' | 'prompt'

export interface Price {
  credits: number
  /** Whether the daily pool pays first; otherwise only the wallet pays. */
  dailyFirst: boolean
}

const PER_WORD: Record<Mode, number> = { everyday: 1, pro: 1.9 }
const MINIMUM: Record<Mode, number> = { everyday: 15, pro: 20 }
const PROMPT_PER_WORD = 0.5
const WORDS_PER_MINUTE = 150

export const CREDITS_PER_MINUTE = {
  creditsPerMinute: PER_WORD.pro * WORDS_PER_MINUTE,
  everydayCreditsPerMinute: PER_WORD.everyday * WORDS_PER_MINUTE,
}

export function countWords(text: string): number {
  const trimmed = text.trim()
  return trimmed === '' ? 0 : trimmed.split(/\s+/).length
}

export function priceOf(job: Job, mode: Mode, words: number): Price {
  if (words === 0) return { credits: 0, dailyFirst: true }
  if (job === 'polish') return { credits: MINIMUM.everyday, dailyFirst: true }
  if (job === 'prompt') return { credits: Math.ceil(words * PROMPT_PER_WORD), dailyFirst: true }
  const dailyFirst = mode === 'everyday'
  if (job === 'command') return { credits: MINIMUM[mode], dailyFirst }
  return { credits: Math.max(MINIMUM[mode], Math.ceil(words * PER_WORD[mode])), dailyFirst }
}

/** Seconds of Pro dictation that so many credits buy; dividing first keeps it equal to the application's. */
export const talkTimeSeconds = (credits: number): number =>
  (Math.max(0, credits) / CREDITS_PER_MINUTE.creditsPerMinute) * 60
