/**
 * Lists the tour's steps in order; their positions here serve as step indexes.
 */
export const TOUR_STEPS = [
  { label: 'Widget' },
  { label: 'Styles' },
  { label: 'Dictionary' },
  { label: 'PRO Mode' },
] as const

export const TOUR_STEP_INDEX = { widget: 0, styles: 1, dictionary: 2, tryWembrix: 3 } as const
export const LAST_STEP = TOUR_STEPS.length - 1
