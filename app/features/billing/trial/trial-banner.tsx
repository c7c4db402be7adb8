/*
 * Builds the trial banner from what `resolveTrial` makes of the props. The stage it returns drives
 * everything after it: `contentOf` picks the picture, texts and talk time, `daysOf` the second
 * figure, and the stage also settles whether a Pro button, a "Pro active" mark or a top-up button
 * follows. When there is no trial to tell of, nothing is drawn. Talk time is told in two ways, at
 * the Pro rate or in the mode in force, and each stage chooses which.
 */
import { CalendarDays, Gift, Inbox, Rocket, Zap } from 'lucide-react'
import type { ReactNode } from 'react'
import { creditsToTalkTimeSeconds, formatBalance, formatTalkTime } from '../../../../shared/credits/talk-time'
import { Button } from '../../../components/ui/button'
import { TrialIconTile, TrialStat, TrialUsageRing } from './parts'
import { resolveTrial, TRIAL_DURATION_DAYS, type Trial, type TrialInput } from './stage'

/**
 * What the banner hands to its caller, who draws the button itself. The banner settles when the
 * button appears and what it says.
 */
interface TopUpRequest {
  label: string
  disabled: boolean
  onClick(): void
}

/**
 * Extends `TrialInput` so that the props can go to `resolveTrial` as they are.
 */
interface TrialCreditsBannerProps extends TrialInput {
  isProActive: boolean
  secondsPerCredit: number | null
  onTryPro(): void
  onTopUp(): void
  topUpDisabled: boolean
  renderTopUpButton(request: TopUpRequest): ReactNode
}

/**
 * Stays at the Pro rate whatever mode is active, for the sentences that speak of Pro talk time.
 * Its type is also the one `inForce` has to match.
 */
const talkTime = (credits: number): string => formatBalance(credits, 'pro')

interface Content {
  visual: ReactNode
  title: string
  subtitle: ReactNode
  badge?: { text: string; look: string }
  credits: { value: string; suffix?: string; caption: string }
}

const teal = 'bg-accent-soft text-accent-strong'
const amber = 'bg-pro-soft text-[#8a6a10]'
const grey = 'bg-ink/8 text-ink-soft'

/** `inForce` tells talk time as the sidebar does: as time in the mode that would use it. */
function contentOf({ stage, granted, left, used, daysLeft }: Trial, inForce: typeof talkTime): Content {
  // The whole gift, not what is left of it.
  const all = talkTime(granted)
  // There is no default, so a stage added to `TrialStage` needs a case of its own here.
  switch (stage) {
    case 'welcome':
      return {
        visual: <TrialIconTile icon={Gift} look={teal} />,
        title: `Welcome! You've got ${all} of Pro talk time`,
        subtitle: (
          <>
            Use <b>Pro</b> free for {TRIAL_DURATION_DAYS} days. Trial time expires after the trial.
          </>
        ),
        badge: { text: `${TRIAL_DURATION_DAYS}-day trial`, look: teal },
        credits: { value: all, caption: 'Pro talk time' },
      }
    case 'unused':
      return {
        visual: <TrialIconTile icon={CalendarDays} look="bg-basic-soft text-ink" />,
        title: "You haven't used Pro yet",
        subtitle: `Your ${all} of trial talk time is waiting.`,
        credits: { value: talkTime(left), caption: 'left' },
      }
    // Used, left and granted all go through `inForce`, so the three figures stay comparable and
    // change together when the mode does. The ring works on plain credits and keeps its share. The
    // warning about expiry appears when `daysLeft` is 1 or less; a gift without an end has null
    // there and gets the ordinary text.
    case 'inUse':
      return {
        visual: <TrialUsageRing used={used} granted={granted} />,
        title: `You've used ${inForce(used)} of talk time`,
        subtitle:
          daysLeft !== null && daysLeft <= 1 ? (
            <>
              Use your remaining trial talk time in <b>Basic</b> and <b>Pro</b> mode before it expires.
            </>
          ) : (
            <>
              Trial talk time works in <b>Basic</b> and <b>Pro</b> mode.
            </>
          ),
        credits: { value: inForce(left), suffix: `/ ${inForce(granted)}`, caption: 'left' },
      }
    // The zero is written out because this stage is reached only when `left` is 0.
    case 'exhausted':
      return {
        visual: <TrialIconTile icon={Rocket} look={amber} />,
        title: `All ${all} of Pro talk time used`,
        subtitle: (
          <>
            Top up to keep dictating in <b>Pro</b> mode.
          </>
        ),
        badge: { text: 'All talk time used', look: amber },
        credits: { value: '0 sec', suffix: `/ ${all}`, caption: 'left' },
      }
    // `resolveTrial` checks the expiry before the balance, so credits may still be unspent here.
    // They no longer count, and the figure is zero regardless.
    case 'expired':
      return {
        visual: <TrialIconTile icon={Inbox} look={grey} />,
        title: 'Your Pro trial has ended',
        subtitle: (
          <>
            <b>Basic</b> mode still has free weekly talk time.
          </>
        ),
        badge: { text: 'Expired', look: grey },
        credits: { value: '0 sec', caption: 'left' },
      }
  }
}

/**
 * Gives the second figure of the banner. With 3 days left it reads "3 days" over "left", or over
 * "left in trial" once the talk time is used up.
 */
function daysOf({ stage, daysLeft }: Trial): { value: string; unit?: string; caption: string } {
  // Has to come first: an expired trial has no days left and would otherwise read "Today".
  if (stage === 'expired') return { value: 'Trial', caption: 'expired' }
  if (daysLeft === null) return { value: 'Active', caption: 'trial' }
  const caption = stage === 'exhausted' ? 'left in trial' : 'left'
  if (daysLeft <= 0) return { value: 'Today', caption }
  return { value: daysLeft.toLocaleString(), unit: daysLeft === 1 ? 'day' : 'days', caption }
}

/**
 * Tells how much is left of the talk time that came with the account. It goes when that does, so it has no button to
 * close it.
 */
export function TrialCreditsBanner(props: TrialCreditsBannerProps) {
  const { isProActive, secondsPerCredit, onTryPro, onTopUp, topUpDisabled, renderTopUpButton } = props
  // The clock is read on each render and no timer runs here, so a trial that expires while the
  // banner is open changes its look at the next render.
  const trial = resolveTrial(props, Date.now())
  if (!trial) return null
  // The same credits give a different time in each mode, so this follows `isProActive`, unlike
  // `talkTime` above.
  const inForce = (credits: number) =>
    formatTalkTime(creditsToTalkTimeSeconds(credits, secondsPerCredit, isProActive ? 'pro' : 'everyday'))
  const { visual, title, subtitle, badge, credits } = contentOf(trial, inForce)
  const { stage } = trial
  // These two stages never overlap with the two that offer a top-up, so at most one kind of button
  // shows. The welcome stage has neither.
  const offersPro = stage === 'unused' || stage === 'inUse'

  return (
    <section
      aria-label="Trial"
      className="flex flex-wrap items-center gap-4 rounded-card border border-line bg-paper p-4"
    >
      {visual}
      <div className="min-w-64 flex-1">
        <p className="flex flex-wrap items-center gap-x-2 gap-y-1 font-semibold text-ink-strong">
          {title}
          {badge && (
            <span className={`rounded-pill px-2 py-0.5 text-caption font-medium ${badge.look}`}>
              {badge.text}
            </span>
          )}
        </p>
        <p className="mt-0.5 text-caption text-ink-soft [&_b]:font-semibold [&_b]:text-ink">{subtitle}</p>
      </div>
      <div className="flex items-center gap-4 rounded-control border border-line bg-card px-4 py-2.5">
        <TrialStat icon={Zap} {...credits} />
        <span className="h-8 w-px bg-line" />
        <TrialStat icon={CalendarDays} {...daysOf(trial)} />
        {offersPro && isProActive && (
          <span className="inline-flex h-8 items-center gap-2 rounded-pill bg-ink-strong px-3.5 text-caption font-medium text-white">
            <span className="size-1.5 rounded-full bg-[#7bdca6]" />
            Pro active
          </span>
        )}
        {offersPro && !isProActive && (
          <Button size="small" className="rounded-pill" onClick={onTryPro}>
            {stage === 'unused' ? 'Try Pro' : 'Continue with Pro'}
          </Button>
        )}
        {(stage === 'exhausted' || stage === 'expired') &&
          renderTopUpButton({ label: 'Top up', disabled: topUpDisabled, onClick: onTopUp })}
      </div>
    </section>
  )
}
