/*
 * Draws the insights page from the activity of the user, with an outline while it loads and a note
 * with a retry when nothing could be read. Once activity is there, it is summarized and indexed by
 * date, and the cards get both. The figures that single cards need are requested at the top,
 * before those cards exist, and come to them through the query cache. Somebody without any active
 * days sees the same cards blurred and out of reach, under a panel that asks for a first
 * dictation.
 */
import { LockKeyhole } from 'lucide-react'
import { useMemo } from 'react'
import type { MonthPace } from '../../../main/ipc/schemas'
import { useWeeklyUsageBreakdown } from '../../api/account/hooks'
import { useDictionary } from '../../api/dictionary/hooks'
import { useAuth } from '../../api/session/auth'
import { useToneList } from '../../api/tones/hooks'
import { HeroBanner } from '../../components/hero-banner'
import { FailedNote } from '../../components/loaded'
import { resource } from '../../components/resource'
import { TabPage } from '../../components/tab-page'
import { useLanguage } from '../../dictation/language/languages'
import { RecordingHint } from '../../dictation/shortcuts/recording-hint'
import { useTranscriptionModeState } from '../../dictation/transcription-mode'
import { type MainNavKey, navigateTo, SETTINGS_OPEN_SECTION_KEY } from '../../navigation/navigation'
import { remember } from '../../storage'
import { MonthActivityCard } from './activity-card'
import { AdaptingPanel } from './adapting-panel'
import type { UserActivity } from './data/answers'
import { byDate } from './data/calendar'
import { summarizeSpeakingPace } from './data/pace'
import { useFixesInsights, useHistoryPaceByMonth, useUserActivity, WHEN_LOOKED_AT } from './data/queries'
import { summarizeActivity } from './data/summary'
import { InsightsSkeleton } from './insights-skeleton'
import { NotesPromo } from './notes-promo'
import { OverviewCard } from './overview-card'
import { DesktopUsageCard } from './usage-card'
import { VoiceProfileSnapshot } from './voice-profile'

/**
 * The order of the branches matters. Activity is checked first, so a failed reading leaves earlier
 * figures on the page, and the note appears only when there is nothing to show and the query is no
 * longer pending.
 */
export function InsightsPage() {
  const { data: activity, isPending, isFetching, refetch } = useUserActivity()
  // The cards will read these. They are asked for here already, because the cards are drawn only when everything else
  // has arrived.
  useFixesInsights(WHEN_LOOKED_AT)
  // The result is not used here, and neither is that of the fixes above. Calling the hooks is what
  // starts the reading, and the option repeats it each time the page is mounted.
  useWeeklyUsageBreakdown(WHEN_LOOKED_AT)
  const { data: pace } = useHistoryPaceByMonth()
  return (
    <TabPage>
      {activity ? (
        <Insights activity={activity} pace={pace} />
      ) : isPending ? (
        <InsightsSkeleton />
      ) : (
        <FailedNote onRetry={() => void refetch()} isRetrying={isFetching}>
          <strong className="block text-lead font-semibold text-ink-strong">Unable to load activity</strong>
          Please try again later or check your connection
        </FailedNote>
      )}
    </TabPage>
  )
}

/**
 * The summary and the index are kept until a new activity object arrives, so a change in `pace`
 * alone does not go through all days again.
 */
function Insights({ activity, pace }: { activity: UserActivity; pace: MonthPace[] | undefined }) {
  const summary = useMemo(() => summarizeActivity(activity), [activity])
  const days = useMemo(() => byDate(activity.days), [activity])
  // Being empty depends on the list of days alone. The cards are then still drawn, but `inert`
  // keeps focus and clicks from them. The lock panel is a sibling of that block, not a child, and
  // so stays sharp and usable.
  const isEmpty = activity.days.length === 0
  return (
    <div className="space-y-6">
      <InsightsHero isEmpty={isEmpty} />
      <div className="relative">
        <div
          inert={isEmpty}
          className={isEmpty ? 'pointer-events-none space-y-6 blur-[6px] select-none' : 'space-y-6'}
        >
          <Cards summary={summary} days={days} pace={pace} />
        </div>
        {isEmpty && <Locked />}
      </div>
    </div>
  )
}

/**
 * The wrapper around the promo disappears when the promo draws nothing, so that no margin is left
 * below the title.
 */
function InsightsHero({ isEmpty }: { isEmpty: boolean }) {
  return (
    <HeroBanner
      imageSrc={resource('icons/gifs_onboarding/insights_hero.gif')}
      imageClassName="right-6 bottom-0 h-40"
      className="flex min-h-40 flex-col items-start justify-center bg-accent-soft/45 p-7 lg:pr-64"
    >
      {isEmpty ? (
        <>
          <h1 className="text-title font-semibold text-ink-strong">See how your words add up</h1>
          <p className="mt-1.5 text-balance text-ink-soft">
            Track your streaks, voice time and time saved, and spot the dictation habits worth keeping.
          </p>
        </>
      ) : (
        <>
          <h1 className="text-title font-semibold text-ink-strong">Your voice habits are taking shape</h1>
          <div className="mt-3.5 empty:hidden">
            <NotesPromo />
          </div>
        </>
      )}
    </HeroBanner>
  )
}

/** Leads to a page. The settings open at the section about the language. */
function openPage(page: MainNavKey): void {
  // Stored before the navigation, so that the section is already known when the settings open.
  if (page === 'settings') remember(SETTINGS_OPEN_SECTION_KEY, 'language-tone')
  navigateTo(page)
}

/**
 * Two of the types follow from the functions that make the values, so a change there reaches the
 * cards by itself.
 */
interface CardsProps {
  summary: ReturnType<typeof summarizeActivity>
  days: ReturnType<typeof byDate>
  pace: MonthPace[] | undefined
}

/**
 * Until the takes of this device are read, `pace` is an empty list, and the speaking pace comes
 * out as null. The current month is cut from the day that the backend gave, "2026-03-04" to
 * "2026-03", not taken from the local clock.
 */
function Cards({ summary, days, pace = [] }: CardsProps) {
  const { today, rangeStart, dailyWords, desktopUsage, mostUsedApp, totalApps } = summary
  const { apiFetch, isAuthenticated } = useAuth()
  // Uses the same cache key as the call in the page, but without its option to read again on every
  // mount.
  const fixes = useFixesInsights()
  const usage = useWeeklyUsageBreakdown()
  const mode = useTranscriptionModeState()
  const dictionary = useDictionary({ apiFetch, enabled: isAuthenticated })
  const styles = useToneList()
  const language = useLanguage()
  // Without desktop usage or categories the list is empty. The usage card is then left out,
  // together with the most-used app passed to it, and the grid changes from three columns to two.
  const categories = desktopUsage?.categories ?? []
  return (
    <>
      <OverviewCard summary={summary} days={days} fixes={fixes} />
      <VoiceProfileSnapshot
        timeSavedSeconds={summary.timeSavedSeconds}
        usage={usage}
        mode={mode}
        pace={summarizeSpeakingPace(pace, today.slice(0, 7))}
      />
      <div
        className={`grid gap-3 ${categories.length > 0 ? 'lg:grid-cols-[1.45fr_1fr_0.9fr]' : 'lg:grid-cols-[1fr_0.9fr]'}`}
      >
        {categories.length > 0 && <DesktopUsageCard categories={categories} mostUsedApp={mostUsedApp} />}
        <MonthActivityCard today={today} rangeStart={rangeStart} dailyWords={dailyWords} days={days} />
        <AdaptingPanel
          words={dictionary.data?.length}
          styles={styles.data?.length}
          language={language.data}
          apps={totalApps}
          onNavigate={openPage}
        />
      </div>
    </>
  )
}

/**
 * Fills the nearest positioned parent, which is the relative block around the cards.
 */
function Locked() {
  return (
    <div className="absolute inset-0 flex flex-col items-center pt-24">
      <div className="flex max-w-[380px] flex-col items-center rounded-panel border border-line bg-card px-8 py-7 text-center shadow-xl shadow-ink-strong/10">
        <span className="grid size-11 place-items-center rounded-full bg-accent-soft/50 text-accent-strong">
          <LockKeyhole className="size-5" aria-hidden />
        </span>
        <h2 className="mt-4 text-title font-semibold text-ink-strong">Your insights are locked</h2>
        <p className="mt-1.5 text-balance text-ink-soft">
          Dictate once and your streaks, voice time and activity will show up here.
        </p>
        <p className="mt-4 flex items-center gap-2 text-ink-soft">
          <RecordingHint />
        </p>
      </div>
    </div>
  )
}
