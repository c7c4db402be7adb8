import { resolveDailyRemaining } from '../../../../shared/account/access'
import type { Usage } from '../../../../shared/account/usage'
import { colors } from '../../../../shared/design/tokens'
import { DAY_MS } from '../../../../shared/durations'
import type { CurrentWeekCreditSummary, WeeklyUsageBreakdown } from '../../../api/account/clients'

/** The words that are free in a week, where the backend doesn't say. */
const FREE_WEEKLY_LIMIT = 2000

export interface WeekFigures {
  freeLimit: number
  freeRemaining: number
  basicWords: number
  proWords: number
  /** The days until there is new free talk time; null when the backend doesn't say. */
  renewalDays: number | null
}

export function resolveWeek(usage: Usage, summary: CurrentWeekCreditSummary, now: number): WeekFigures {
  const daily = usage.billing?.daily
  const end = Date.parse(usage.resetsAt || daily?.resetAt || summary.weekEndDate)
  return {
    freeLimit: Math.max(0, daily?.limit ?? FREE_WEEKLY_LIMIT),
    freeRemaining: resolveDailyRemaining(usage),
    basicWords: Math.max(0, summary.byFunding.quota.rawWords),
    proWords: Math.max(0, summary.byFunding.wallet.rawWords),
    renewalDays: Number.isNaN(end) ? null : Math.max(0, Math.ceil((end - now) / DAY_MS)),
  }
}

const USAGE_TYPE_ROWS = [
  { key: 'dictation', label: 'Dictation', color: colors.accent },
  { key: 'polish', label: 'Polish', color: colors.basicSoft },
  { key: 'command', label: 'Durur command', color: '#F0D9CC' },
] as const

export type UsageTypeRow = (typeof USAGE_TYPE_ROWS)[number] & { percent: number }

/** The shares of what the words of the week were spoken for, without those that are zero. */
export const resolveUsageTypes = ({ percentages }: WeeklyUsageBreakdown): UsageTypeRow[] =>
  USAGE_TYPE_ROWS.map((row) => ({
    ...row,
    percent: percentages[`${row.key}_everyday`] + percentages[`${row.key}_pro_stt`],
  })).filter(({ percent }) => percent > 0)
