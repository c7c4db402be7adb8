/** How far one rating prompt ("quickFeedback", "csat", "nps") is from being shown. */
export interface RatingPromptState {
  successfulUseCount: number
  shown: boolean
  /** ISO time of the showing, or of the user's answer. */
  lastActionAt?: string
}

export interface UsageActivity {
  /** Distinct days on which the application served its user. */
  activeDayCount: number
  /** Local date "YYYY-MM-DD", empty before the first. */
  lastActiveDay: string
}

type Fields = Record<string, unknown>
const isObject = (value: unknown): value is Fields =>
  typeof value === 'object' && value !== null && !Array.isArray(value)

const isRatingPromptState = (value: unknown): value is RatingPromptState =>
  isObject(value) &&
  typeof value.successfulUseCount === 'number' &&
  typeof value.shown === 'boolean' &&
  (value.lastActionAt === undefined || typeof value.lastActionAt === 'string')

export const isRatingPromptStates = (value: unknown): value is Record<string, RatingPromptState> =>
  isObject(value) && Object.values(value).every(isRatingPromptState)

export const isUsageActivity = (value: unknown): value is UsageActivity =>
  isObject(value) && typeof value.activeDayCount === 'number' && typeof value.lastActiveDay === 'string'
