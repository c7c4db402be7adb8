// How fast somebody speaks, from the takes that this device keeps.

import type { MonthPace } from '../../../../main/ipc/schemas'

export interface SpeakingPace {
  wpm: number
  scope: 'month' | 'all-time'
  /** The change since the month before, where that is known. */
  changePercent: number | null
}

const paceOf = ({ words, seconds }: Pick<MonthPace, 'words' | 'seconds'>): number => (words / seconds) * 60

function previousMonth(month: string): string {
  const [year = 0, number = 1] = month.split('-').map(Number)
  return number === 1 ? `${year - 1}-12` : `${year}-${String(number - 1).padStart(2, '0')}`
}

export function summarizeSpeakingPace(rows: MonthPace[], currentMonth: string): SpeakingPace | null {
  const months = rows.filter(({ words, seconds }) => words > 0 && seconds > 0)
  if (months.length === 0) return null
  const find = (wanted: string) => months.find(({ month }) => month === wanted)

  const current = find(currentMonth)
  if (!current) {
    const sum = (field: 'words' | 'seconds') => months.reduce((total, month) => total + month[field], 0)
    const pace = paceOf({ words: sum('words'), seconds: sum('seconds') })
    return { wpm: Math.round(pace), scope: 'all-time', changePercent: null }
  }
  const pace = paceOf(current)
  const before = find(previousMonth(currentMonth))
  const change = before && ((pace - paceOf(before)) / paceOf(before)) * 100
  return {
    wpm: Math.round(pace),
    scope: 'month',
    // Adding zero turns -0 into 0, which would be shown as "-0".
    changePercent: change === undefined ? null : Math.round(change) + 0,
  }
}
