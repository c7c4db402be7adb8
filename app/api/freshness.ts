/** For how long the window shows what it has read from the account without asking again. */
export const FRESH_MS = 30_000
