/*
 * Sends the analytics events of onboarding, from the start through the single steps to its
 * completion or to leaving it. The factory keeps the running state in a closure: the completed
 * steps, the start times, the last step viewed and whether it is finished. The hook creates one
 * such recorder and ties it to mounting, step changes, page hiding and unmounting. A step has to
 * be reported as viewed before it is completed, since its duration and the closing events rest on
 * that.
 */
import { useEffect, useState } from 'react'
import { useAnalytics } from '../../analytics/use-analytics'
import { buildProfileAttributes, type ProfileAnswers } from '../../profile/attributes'
import { STEPS, type Step } from './places'

/**
 * The clock is passed in along with the two senders and has to count in milliseconds.
 */
interface OnboardingAnalyticsDeps {
  capture(event: string, properties: Record<string, unknown>): void
  setPersonProperties(properties: Record<string, unknown>): void
  now(): number
}

const step_count = STEPS.length
/**
 * The index counts from 1, so the first of the STEPS is reported as 1. The names are sent as they
 * stand.
 */
const aboutStep = (step: Step) => ({ step, step_index: STEPS.indexOf(step) + 1, step_count })

/** Records how one showing of onboarding went, from its first step to its end or to where somebody left. */
export function createOnboardingAnalytics({ capture, setPersonProperties, now }: OnboardingAnalyticsDeps) {
  // A set, so a step that is completed again after going back counts once in steps_completed.
  const completed = new Set<Step>()
  const startedAt = now()
  let stepStartedAt = startedAt
  let lastStep: Step = STEPS[0]
  let isFinished = false
  // Gives whole seconds, so 2600 ms become 3. The system clock may be set back meanwhile, and the
  // lower bound keeps the result from being negative.
  const secondsSince = (time: number) => Math.max(0, Math.round((now() - time) / 1000))

  function trackStepCompleted(step: Step): void {
    completed.add(step)
    capture('onboarding_step_completed', {
      ...aboutStep(step),
      duration_seconds: secondsSince(stepStartedAt),
    })
  }

  return {
    trackStarted: () => capture('onboarding_started', { step_count, first_step: STEPS[0] }),
    trackStepViewed(step: Step): void {
      lastStep = step
      stepStartedAt = now()
      capture('onboarding_step_viewed', aboutStep(step))
    },
    trackStepCompleted,
    // The same attributes go to the event and to the person. The has_ flags are added to the event
    // alone.
    trackProfileSubmitted(answers: ProfileAnswers): void {
      const attributes = buildProfileAttributes(answers)
      capture('onboarding_profile_submitted', {
        ...attributes,
        has_company: attributes.company !== undefined,
        has_designation: attributes.designation !== undefined,
        has_referral: attributes.referral_channel !== undefined,
      })
      setPersonProperties(attributes)
    },
    // The flag is set first, so a second call does nothing and the unmount that follows is not
    // reported as leaving. The last step viewed is completed before the set is counted, which puts
    // it into steps_completed.
    trackCompleted(): void {
      if (isFinished) return
      isFinished = true
      trackStepCompleted(lastStep)
      capture('onboarding_completed', {
        step_count,
        steps_completed: completed.size,
        total_duration_seconds: secondsSince(startedAt),
      })
      setPersonProperties({ has_onboarded: true })
    },
    trackLeft(): void {
      if (isFinished) return
      const { step, step_index } = aboutStep(lastStep)
      capture('onboarding_abandoned', {
        last_step: step,
        last_step_index: step_index,
        step_count,
        steps_completed: completed.size,
        duration_seconds: secondsSince(startedAt),
        abandon_reason: 'closed_window',
      })
    },
  }
}

/** Records the onboarding for as long as the screen is shown that uses this hook. */
export function useOnboardingAnalytics(step: Step) {
  const { capture, setPersonProperties } = useAnalytics()
  // Kept in state so that the recorder, with its times and steps, survives each new render.
  const [analytics] = useState(() =>
    createOnboardingAnalytics({ capture, setPersonProperties, now: Date.now }),
  )
  // Effects run in the order they are written, so the start is sent before the first step is
  // reported as viewed.
  useEffect(() => {
    analytics.trackStarted()
    // When the application quits, the page goes without being taken down, so leaving is recorded here. That comes
    // before the analytics client sends what it still holds.
    window.addEventListener('pagehide', analytics.trackLeft, true)
    return () => {
      // The capture flag has to match the one given when adding, or the listener would stay.
      window.removeEventListener('pagehide', analytics.trackLeft, true)
      analytics.trackLeft()
    }
  }, [analytics])
  useEffect(() => analytics.trackStepViewed(step), [analytics, step])
  return analytics
}
