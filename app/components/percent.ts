/** "45%", whole and never beyond the ends. */
export const formatPercent = (percent: number): string =>
  `${Math.round(Math.min(100, Math.max(0, percent)))}%`
