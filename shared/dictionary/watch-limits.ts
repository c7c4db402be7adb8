import { MINUTE_MS } from '../durations'

/** Whoever has not typed for so long has finished the correction. */
export const IDLE_SETTLE_MS = 2000
export const WATCH_MAX_AGE_MS = 3 * MINUTE_MS
