/*
 * Leads through the setup along PLACES, a flat list in which one step may take several places, one
 * for each phase. A single index says where the user is, and step, phase, picture and button label
 * follow from it. The hooks of the steps are called here on every render, so what they hold
 * belongs to the screen and outlasts the step that shows it. Continue moves the index on, on the
 * profile step only after saving; the ready step finishes by button or by timer and then calls
 * onComplete. Saving and finishing share one guard against running twice.
 */
import { useEffect, useEffectEvent, useRef, useState } from 'react'
import { useAccountInfo } from '../../api/account/hooks'
import { toUserMessage } from '../../api/errors'
import { AuthFlowHeader } from '../../components/auth-flow-header'
import { MovingPicture } from '../../components/moving-picture'
import { resource } from '../../components/resource'
import { StepTransition } from '../../components/step-transition'
import { showErrorToast } from '../../components/ui/toasts'
import { findKeyLimit } from '../../dictation/permissions'
import { holdKeyOf } from '../../dictation/shortcuts/recording-hint'
import { useHotkeyPair } from '../../dictation/shortcuts/use-hotkey-pair'
import { isValidAge } from '../../profile/age'
import { useOnboardingAnalytics } from './analytics'
import { useCompletion } from './completion'
import { COLUMN, Footer } from './frame/footer'
import { StepBadge } from './frame/step-badge'
import { LanguageStep } from './language/language-step'
import { useOutputLanguage } from './language/use-output-language'
import { LearnStep } from './learn/learn-step'
import { MicTestStep } from './mic-test-step'
import { PermissionsStep } from './permissions/permissions-step'
import { usePermissionRequests } from './permissions/requests'
import { crumbsAt, PLACES, progressPercent } from './places'
import { useProFromTheStart } from './practice/pro-mode'
import { useDemoTakes } from './practice/use-demo-takes'
import { useWidgetLink } from './practice/use-widget-link'
import { useProfileForm } from './profile/profile-form'
import { ProfileStep } from './profile/profile-step'
import { ReadyStep } from './ready-step'
import { ShortcutsStep } from './shortcuts/shortcuts-step'
import { useShortcutTest } from './shortcuts/use-shortcut-test'

const SLIDE = { duration: 400, easing: 'cubic-bezier(0.22, 1, 0.36, 1)', fill: 'both' } as const
/**
 * Used on main and again on the inner transitions, whose wrappers take their children out of
 * main's flex column and so need the same gaps.
 */
const STACK = 'flex flex-col gap-[clamp(1rem,2.6vh,1.5rem)] short:gap-3'
/** The last step ends by itself after this time, so that nobody has to press anything. */
const AUTO_FINISH_MS = 4000

/** Takes somebody new from the first sign-in to the first words dictated. */
export function OnboardingScreen({ onComplete }: { onComplete(): void }) {
  // Place and direction sit in one state, so no render sees a new place with the direction of the
  // move before.
  const [{ index, direction }, setPosition] = useState({ index: 0, direction: 1 as 1 | -1 })
  const { step, phase, continueLabel, picture } = PLACES[index]!
  const pictureUrl = resource(`icons/gifs_onboarding/${picture}.gif`)
  const { isBusy, run } = useOneAtATime()

  const userId = useAccountInfo().data?.user.id
  const analytics = useOnboardingAnalytics(step)
  const hotkeys = useHotkeyPair('onboarding')
  const profile = useProfileForm()
  const permissions = usePermissionRequests(step === 'permissions')
  const [language, setLanguage] = useOutputLanguage()
  // The hook has to run on every render, so outside its own step it gets null for the phase
  // instead of being skipped. The next hook is handled the same way.
  const shortcuts = useShortcutTest(step === 'shortcuts' ? phase : null, hotkeys.pair)
  const takes = useDemoTakes(step === 'learn' ? phase : null, userId ?? null)
  useWidgetLink(step, hotkeys.pair, takes)
  useProFromTheStart(userId)
  const complete = useCompletion(analytics.trackCompleted)

  const tellComplete = useEffectEvent(onComplete)
  // onComplete is called only once completion has succeeded. A failure ends in the toast that
  // `run` shows, and the user stays on the last step.
  const finish = () => void run(() => complete().then(() => tellComplete()))
  // `finish` is a new function on each render. As a dependency of the effect it would restart the
  // four seconds every time; this way the timer calls the latest one without depending on it.
  const finishByItself = useEffectEvent(finish)
  const isOver = step === 'ready'
  useEffect(() => {
    // Work in progress clears the timer, so a press on the button is not followed by a second
    // finish. After a failure isBusy falls again and the four seconds begin anew.
    if (!isOver || isBusy) return
    const timer = setTimeout(() => finishByItself(), AUTO_FINISH_MS)
    return () => clearTimeout(timer)
  }, [isOver, isBusy])
  // Must stay below the hooks: returning before one of them would change their number between
  // renders, which React does not allow.
  if (isOver) {
    return (
      <ReadyStep
        {...{ pictureUrl, continueLabel, isBusy }}
        holdKey={holdKeyOf(hotkeys.pair)}
        isHeardEverywhere={!findKeyLimit(permissions.permissions)}
        onFinish={finish}
      />
    )
  }

  function goOn(): void {
    // Read without a check, so PLACES has to end with the ready step, from which goOn is not
    // offered.
    const next = PLACES[index + 1]!
    // Moving from one phase to the next within a step does not count as completing it. For the
    // same reason the shortcut test begins anew only on entering from another step.
    if (next.step !== step) {
      analytics.trackStepCompleted(step)
      if (next.step === 'shortcuts') shortcuts.beginAnew()
    }
    // When saving took long, somebody may be further on by now, and is not led back.
    setPosition((now) => (now.index === index ? { index: index + 1, direction: 1 } : now))
  }
  // The order matters: when saving throws, neither the analytics nor the move happens, and `run`
  // reports the error.
  async function submitProfile(): Promise<void> {
    await profile.save()
    analytics.trackProfileSubmitted(profile.form)
    goOn()
  }

  // Holds back the continue button on two steps only; the others can be passed without doing
  // anything.
  const isMissingSomething =
    (step === 'profile' && !isValidAge(profile.form.age)) ||
    (step === 'permissions' && !permissions.isSatisfied)
  const motion = { direction, timing: SLIDE }
  // The outer transition is given the step and the inner ones the phase, with the badge outside
  // the inner ones, so a change of phase leaves the badge where it is. Only the profile step
  // continues through `run`, since only it has something to save.
  return (
    <div className="relative flex h-full flex-col">
      <AuthFlowHeader steps={crumbsAt(step)} progressPercent={progressPercent(step)} />
      <StepTransition step={step} {...motion} className="min-h-0 flex-1 overflow-x-hidden overflow-y-auto">
        <main className={`${COLUMN} pt-[clamp(1rem,50vh-370px,10rem)] pb-4 ${STACK}`}>
          {step === 'profile' && <ProfileStep {...profile} isSaving={isBusy} />}
          {step === 'permissions' && <PermissionsStep {...permissions} />}
          {step === 'mic-test' && <MicTestStep />}
          {step === 'language' && <LanguageStep value={language} onChange={setLanguage} />}
          {step === 'shortcuts' && (
            <>
              <StepBadge number={3} label="Set Up" />
              <StepTransition step={phase} {...motion} className={STACK}>
                <ShortcutsStep phase={phase} hotkeys={hotkeys} {...shortcuts} />
              </StepTransition>
            </>
          )}
          {step === 'learn' && (
            <>
              <StepBadge number={4} label="Learn" />
              <StepTransition step={phase} {...motion} className={STACK}>
                <LearnStep phase={phase} hotkeys={hotkeys.pair} {...takes} />
              </StepTransition>
            </>
          )}
        </main>
      </StepTransition>
      <StepTransition
        step={picture}
        {...motion}
        className="pointer-events-none absolute right-[max(2rem,50%-588px)] bottom-22 short:bottom-18 h-1/4 select-none max-lg:hidden"
      >
        <MovingPicture src={pictureUrl} className="h-full" />
      </StepTransition>
      <Footer
        continueLabel={continueLabel}
        isReady={!isMissingSomething}
        isBusy={isBusy}
        onContinue={step === 'profile' ? () => void run(submitProfile) : goOn}
        onBack={index > 0 ? () => setPosition({ index: index - 1, direction: -1 }) : undefined}
      />
    </div>
  )
}

/** Runs one piece of work at a time, and ignores what is asked for meanwhile. */
function useOneAtATime() {
  // A ref beside the state, because a click sees isBusy as it was in its own render. Two clicks
  // before the next render would both find it false, whereas the ref changes at once.
  const isRunning = useRef(false)
  const [isBusy, setBusy] = useState(false)
  async function run(action: () => Promise<void>): Promise<void> {
    if (isRunning.current) return
    isRunning.current = true
    setBusy(true)
    try {
      await action()
    } catch (error) {
      showErrorToast(toUserMessage(error, "Couldn't finish setting up. Please try again."))
    } finally {
      // Released after a failure too; otherwise no later attempt would get past the check above.
      isRunning.current = false
      setBusy(false)
    }
  }
  return { isBusy, run }
}
