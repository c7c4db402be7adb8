/** What laptops send for Fn, where they send anything at all. */
export const LAPTOP_FN_KEYCODE = 151
/**
 * X never sees the real Fn key, so another one stands for it. Pause: ordinary keyboards have it and programs
 * make nothing of it, whereas the Menu key opens a menu in the program that the words are for.
 */
export const PAUSE_KEYCODE = 127

/** The key that stands for Fn, by what WEMBRIX_FN_KEYCODE says. */
export function fnKeycodeOf(setting: string | null | undefined): number {
  const chosen = Number(setting)
  return Number.isInteger(chosen) && chosen >= 8 && chosen <= 255 ? chosen : PAUSE_KEYCODE
}
