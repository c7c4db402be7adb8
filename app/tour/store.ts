// Where somebody stands on the tour through the product. It is the window's own state and survives a restart.

import { useEffect } from 'react'
import { asRecord } from '../../shared/backend/read'
import { parseJson } from '../../shared/json'
import { captureAnalyticsEvent } from '../analytics/client'
import { createStore } from '../api/store'
import { fireConfetti } from '../components/confetti'
import { takeRequest } from '../navigation/navigation'
import { recall, remember } from '../storage'
import { LAST_STEP, TOUR_STEPS } from './steps'

const STATE_KEY = 'wembrix.tour.state'
const AUTOSTART_KEY = 'wembrix.tour.autostart'
const VERSION = 0

export interface TourState {
  isActive: boolean
  currentStep: number
  /** Somebody has put the tour aside: its card stays in the sidebar, folded up. */
  dismissed: boolean
  startPromptVisible: boolean
  /** The steps can be picked from a list, and none has begun. */
  pickerVisible: boolean
  startedManually: boolean
  /** The steps that are done, in the order in which that happened. */
  completedSteps: number[]
  /** Whether all steps were once done in one run. */
  hasCompletedTour: boolean
}

type TourStepStatus = 'done' | 'active' | 'upcoming'

export const DEFAULT_TOUR: TourState = {
  isActive: false,
  currentStep: 0,
  dismissed: false,
  startPromptVisible: false,
  pickerVisible: false,
  startedManually: false,
  completedSteps: [],
  hasCompletedTour: false,
}

const isStep = (value: unknown): value is number =>
  Number.isInteger(value) && (value as number) >= 0 && (value as number) <= LAST_STEP

/** Reads the stored state, and takes the default for whatever can't be used. */
export function readTourState(stored: string | null): TourState {
  const record = asRecord(parseJson(stored ?? ''))
  const state = asRecord(record?.state)
  if (!state || (typeof record?.version === 'number' && record.version !== VERSION)) return DEFAULT_TOUR
  const flags = Object.entries(DEFAULT_TOUR)
    .filter(([name, value]) => typeof value === 'boolean' && typeof state[name] === 'boolean')
    .map(([name]) => [name, state[name]])
  const { currentStep, completedSteps } = state
  return {
    ...DEFAULT_TOUR,
    ...Object.fromEntries(flags),
    ...(isStep(currentStep) && { currentStep }),
    ...(Array.isArray(completedSteps) && { completedSteps: [...new Set(completedSteps.filter(isStep))] }),
  }
}

export const canNavigateTourFreely = ({ hasCompletedTour, startedManually }: TourState): boolean =>
  hasCompletedTour || startedManually
const isTourCardVisible = (tour: TourState): boolean =>
  tour.isActive || tour.dismissed || tour.startPromptVisible || tour.pickerVisible
export function stepStatus({ completedSteps, currentStep }: TourState, index: number): TourStepStatus {
  if (completedSteps.includes(index)) return 'done'
  return index === currentStep ? 'active' : 'upcoming'
}

interface TourDeps {
  load(): string | null
  save(state: string): void
  /** Whether the main screen is to offer the tour. It is asked once: afterwards it is no longer so. */
  takeAutostart(): boolean
  capture(event: string, properties: Record<string, unknown>): void
  celebrate(): void
  now(): number
}

export function createTourStore({ load, save, takeAutostart, capture, celebrate, now }: TourDeps) {
  const tour = createStore(readTourState(load()))
  /** When the tour began; 0 when that was in an earlier life of this window. */
  let startedAt = 0

  const about = { feature: 'tour', surface: 'tour' }
  const aboutStep = (index: number) => ({
    step: TOUR_STEPS[index]?.label ?? 'unknown',
    step_index: index + 1,
    step_count: TOUR_STEPS.length,
    ...about,
  })
  const duration = (name: string) =>
    startedAt === 0 ? {} : { [name]: Math.max(0, Math.round((now() - startedAt) / 1000)) }

  function set(change: Partial<TourState>): void {
    const next = { ...tour.get(), ...change }
    tour.set(next)
    save(JSON.stringify({ state: next, version: VERSION }))
  }
  const beginRun = (change: Partial<TourState>): void =>
    set({ ...DEFAULT_TOUR, hasCompletedTour: tour.get().hasCompletedTour, ...change })
  const start = (source: string): void => {
    startedAt = now()
    capture('tour_started', { source, step_count: TOUR_STEPS.length, ...about })
  }
  const viewed = (index: number): void => capture('tour_step_viewed', aboutStep(index))

  return {
    get: tour.get,
    use: tour.use,
    subscribe: tour.subscribe,

    startTour(): void {
      beginRun({ isActive: true })
      start('onboarding_prompt')
      viewed(0)
    },
    openTourPicker(): void {
      beginRun({ pickerVisible: true, startedManually: true })
      start('picker')
    },
    goToStep(index: number): void {
      const state = tour.get()
      if (!isStep(index)) return
      if (!canNavigateTourFreely(state) && state.completedSteps.includes(index)) return
      startedAt ||= now()
      const quiet = { dismissed: false, startPromptVisible: false, pickerVisible: false }
      set({ isActive: true, currentStep: index, ...quiet })
      viewed(index)
    },
    advanceStep(): void {
      const { currentStep } = tour.get()
      const next = Math.min(LAST_STEP, currentStep + 1)
      if (next === currentStep) return
      set({ currentStep: next })
      viewed(next)
    },
    exitTour(): void {
      const { isActive, pickerVisible, completedSteps, currentStep } = tour.get()
      set({ isActive: false, pickerVisible: false, startedManually: false })
      if ((!isActive && !pickerVisible) || completedSteps.includes(LAST_STEP)) return
      capture('tour_skipped', {
        ...aboutStep(currentStep),
        reason: 'closed',
        steps_completed: completedSteps.length,
        ...duration('duration_seconds'),
      })
    },
    /** Makes room for another page. The card leads back to the step, or to the next one when that is done. */
    setAside(): void {
      const { isActive, currentStep, completedSteps } = tour.get()
      if (!isActive) return
      const next = TOUR_STEPS.findIndex((_, index) => !completedSteps.includes(index))
      const isDone = next !== -1 && completedSteps.includes(currentStep)
      set({ isActive: false, dismissed: true, currentStep: isDone ? next : currentStep })
    },
    markStepDone(index: number): void {
      const { completedSteps: before, isActive, hasCompletedTour } = tour.get()
      if (before.includes(index)) return
      const completedSteps = [...before, index]
      const isFinished = completedSteps.length === TOUR_STEPS.length
      set({
        completedSteps,
        isActive: isActive && !isFinished,
        hasCompletedTour: hasCompletedTour || isFinished,
      })
      const steps_completed = completedSteps.length
      capture('tour_step_completed', { ...aboutStep(index), steps_completed })
      if (index === LAST_STEP || isFinished) {
        capture('tour_completed', {
          step_count: TOUR_STEPS.length,
          steps_completed,
          all_steps_completed: isFinished,
          is_replay: hasCompletedTour,
          ...duration('total_duration_seconds'),
          ...about,
        })
      }
      celebrate()
    },
    getStepStatus: (index: number): TourStepStatus => stepStatus(tour.get(), index),
    /**
     * Called when the main screen comes up, perhaps for another user: a sign-out removes what was stored, but not what
     * this window still knows.
     */
    consumeAutostart(): void {
      tour.set(readTourState(load()))
      if (takeAutostart()) beginRun({ startPromptVisible: true })
    },
  }
}

export const useTourStore = createTourStore({
  load: () => recall(STATE_KEY),
  save: (state) => remember(STATE_KEY, state),
  takeAutostart: () => recall(AUTOSTART_KEY) === '1' && takeRequest(AUTOSTART_KEY) === '1',
  capture: captureAnalyticsEvent,
  celebrate: fireConfetti,
  now: Date.now,
})

/** Has the main screen offer the tour when it comes up next. */
export const requestTourAutostart = (): void => remember(AUTOSTART_KEY, '1')

const { get: _, use, subscribe: __, ...operations } = useTourStore

export const useTour = () => ({ ...use(), ...operations })
export const useTourCardVisible = (): boolean => isTourCardVisible(use())
export const useTourAutostart = (): void => useEffect(operations.consumeAutostart, [])
