/** For how long the window shows what it has read from the account without asking again. */
export const FRESH_MS = 30_000

/** The computer's clock may have been set back since. */
export const isFresh = (readAt: number): boolean => Math.abs(Date.now() - readAt) <= FRESH_MS
