/*
 * Shows three cells about how somebody dictates: time saved, language usage and average pace. The
 * time is merely formatted, while languageUsage and paceNote choose the wording, including what to
 * say when there is no data. Only the usage has a skeleton, because it comes as a query result
 * that may be pending.
 */
import type { UseQueryResult } from '@tanstack/react-query'
import { AlarmClock, Gauge, Globe } from 'lucide-react'
import type { WeeklyUsageBreakdown } from '../../api/account/clients'
import { formatPercent } from '../../components/percent'
import { isEverydayTranscriptionMode, type TranscriptionModeState } from '../../dictation/transcription-mode'
import { formatSeconds } from './data/figures'
import type { SpeakingPace } from './data/pace'
import { SkeletonStatCell } from './insights-skeleton'
import { StatCell, type StatItem } from './stat-cell'

interface VoiceProfileProps {
  timeSavedSeconds: number
  usage: Pick<UseQueryResult<WeeklyUsageBreakdown | null>, 'data' | 'isPending'>
  mode: TranscriptionModeState
  pace: SpeakingPace | null
}

/**
 * The data-compact attribute works through CSS alone: StatCellFrame sets its figure in a smaller
 * size inside an element that carries it.
 */
export const VoiceProfileSnapshot = ({ timeSavedSeconds, usage, mode, pace }: VoiceProfileProps) => (
  <section>
    <h2 className="font-semibold text-ink-strong">Durur profile snapshot</h2>
    <div data-compact className="mt-3 grid gap-3 lg:grid-cols-[0.38fr_1fr]">
      <div className="rounded-card bg-paper py-5">
        <StatCell
          icon={AlarmClock}
          label="Time saved"
          value={formatSeconds(timeSavedSeconds)}
          sublabel="by speaking instead of typing"
        />
      </div>
      <div className="grid grid-cols-[1.45fr_1fr] rounded-card border border-line py-5">
        {usage.isPending ? (
          <SkeletonStatCell />
        ) : (
          <StatCell outlined icon={Globe} label="Language usage" {...languageUsage(usage.data, mode)} />
        )}
        <StatCell
          outlined
          divided
          icon={Gauge}
          label="Average pace"
          value={pace ? `${pace.wpm} wpm` : '—'}
          sublabel={paceNote(pace)}
        />
      </div>
    </div>
  </section>
)

/**
 * Gives the two fields that are spread into the cell. This week's shares come first, then a dash
 * while the mode is not ready, and last the mode that is set.
 */
function languageUsage(
  usage: WeeklyUsageBreakdown | null | undefined,
  { mode, ready }: TranscriptionModeState,
): Pick<StatItem, 'value' | 'sublabel'> {
  // Null, undefined and a week with zero words are treated alike, so no shares are shown for a
  // week without dictation.
  if (usage && usage.totalWordsUsed > 0) {
    const { everyday, pro_stt } = usage.distribution
    return {
      value: `English (${formatPercent(everyday)}), Multilingual (${formatPercent(pro_stt)})`,
      sublabel: 'Share of your dictation this week',
    }
  }
  // The mode is not named before it is ready, as it would be presented as the user's own setting.
  if (!ready) return { value: '—', sublabel: 'No usage yet this week' }
  return {
    value: isEverydayTranscriptionMode(mode) ? 'English' : 'Multilingual',
    sublabel: 'Your current setting · nothing dictated yet this week',
  }
}

/**
 * Says what the pace refers to. The order matters: an all-time pace is never compared, and a null
 * change means that there is no comparison to show. Otherwise 5 gives "+5% from last month", -3
 * gives "-3% from last month" because the number brings its own sign, and 0 has its own wording.
 */
function paceNote(pace: SpeakingPace | null): string {
  if (!pace) return 'Dictate to measure your pace'
  const { scope, changePercent: change } = pace
  if (scope === 'all-time') return 'all time'
  if (change === null) return 'this month'
  return change === 0 ? 'same as last month' : `${change > 0 ? '+' : ''}${change}% from last month`
}
