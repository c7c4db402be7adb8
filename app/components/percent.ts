/** Writes a share as "45%", without fractions and never below 0 or above 100. */
export const formatPercent = (percent: number): string =>
  `${Math.round(Math.min(100, Math.max(0, percent)))}%`
