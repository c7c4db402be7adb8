// @vitest-environment happy-dom
import { describe, expect, it, vi } from 'vitest'
import { roundedRectPath } from './spotlight'
import { createTourStore, DEFAULT_TOUR, readTourState, type TourState } from './store'

/**
 * Builds a tour on a fake storage, clock and analytics. The clock starts at 1000 because the store
 * takes a start time of 0 for unknown.
 */
function setUp(state: Partial<TourState> = {}, takeAutostart = () => true) {
  const events: [string, Record<string, unknown>][] = []
  const celebrate = vi.fn()
  let now = 1000
  let stored: string | null = JSON.stringify({ state: { ...DEFAULT_TOUR, ...state }, version: 0 })
  const tour = createTourStore({
    load: () => stored,
    save(next) {
      stored = next
    },
    takeAutostart,
    capture: (event, properties) => events.push([event, properties]),
    celebrate,
    now: () => now,
  })
  const wait = (seconds: number) => {
    now += seconds * 1000
  }
  const signOut = () => {
    stored = null
  }
  // Reading the names also empties the list, so each call gives only what came since the last.
  return { tour, events, celebrate, wait, signOut, names: () => events.splice(0).map(([name]) => name) }
}

describe('a tour', () => {
  it('is offered, led from step to step, and done once all steps were', () => {
    const { tour, celebrate, names, events, wait } = setUp()
    tour.consumeAutostart()
    expect(tour.get()).toMatchObject({ startPromptVisible: true, isActive: false })
    tour.startTour()
    expect(names()).toEqual(['tour_started', 'tour_step_viewed'])
    // Step 0 comes twice and the second call is ignored, hence three celebrations for four calls.
    for (const step of [0, 0, 1, 2]) tour.markStepDone(step)
    expect(celebrate).toHaveBeenCalledTimes(3)
    // Refused: step 1 is done, and this tour was neither picked by hand nor completed before.
    tour.goToStep(1)
    expect(tour.get().currentStep).toBe(0)
    wait(30)
    events.length = 0
    tour.markStepDone(3)
    // The last step has already ended the tour, so leaving adds no event and the completion stays
    // the last one.
    tour.exitTour()
    expect(tour.get()).toMatchObject({ isActive: false, hasCompletedTour: true })
    expect(events.at(-1)).toEqual([
      'tour_completed',
      expect.objectContaining({ all_steps_completed: true, is_replay: false, total_duration_seconds: 30 }),
    ])
  })

  it('is not handed on to the next person in this window', () => {
    const { tour, signOut } = setUp({}, () => false)
    tour.startTour()
    tour.consumeAutostart()
    expect(tour.get().isActive).toBe(true)
    signOut()
    // The storage is read anew each time. Before the sign-out it still held the running tour; now
    // it is empty, which gives the default.
    tour.consumeAutostart()
    expect(tour.get()).toEqual(DEFAULT_TOUR)
  })

  it('that is broken off says where, and one that has ended says nothing', () => {
    const { tour, events, names } = setUp({ isActive: true, currentStep: 2, completedSteps: [0, 1] })
    tour.exitTour()
    // Events count steps from 1, so index 2 is reported as 3.
    expect(events).toEqual([
      ['tour_skipped', expect.objectContaining({ step: 'Dictionary', step_index: 3, steps_completed: 2 })],
    ])
    names()
    tour.exitTour()
    expect(names()).toEqual([])
  })

  // In the first row step 1 isn't done and stays the current one. In the second it is, so the
  // first step not done, 2, takes its place.
  it.each([
    [[0], 1, 1],
    [[0, 1], 1, 2],
  ])('with %j done that is put aside in step %d goes on in step %d', (completedSteps, currentStep, next) => {
    const { tour } = setUp({ isActive: true, currentStep, completedSteps })
    tour.setAside()
    expect(tour.get()).toMatchObject({ isActive: false, dismissed: true })
    tour.goToStep(tour.get().currentStep)
    expect(tour.get()).toMatchObject({ isActive: true, dismissed: false, currentStep: next, completedSteps })
  })

  it('that was picked by hand goes to any step, and to none that is not there', () => {
    const { tour } = setUp({ completedSteps: [0] })
    tour.openTourPicker()
    // Opening the picker begins a new run, which drops the steps done before.
    expect(tour.get().completedSteps).toEqual([])
    tour.markStepDone(0)
    for (const [step, current] of [
      [2, 2],
      [4, 2],
      [-1, 2],
      [0, 0],
    ]) {
      // With four steps the last index is 3, so 4 and -1 change nothing. Step 0 can be visited
      // although it is done, because the run was started by hand.
      tour.goToStep(step!)
      expect(tour.get().currentStep).toBe(current)
    }
    // Done wins over active when a step is both.
    expect(tour.getStepStatus(0)).toBe('done')
  })
})

// The last row has no version, which is accepted; it falls back because each of its fields is
// unusable.
it.each([
  ['nothing', null],
  ['no JSON', '{'],
  ['another version', JSON.stringify({ state: { isActive: true }, version: 1 })],
  [
    'fields of other kinds',
    JSON.stringify({ state: { isActive: 'yes', currentStep: 9, completedSteps: 3 } }),
  ],
])('begins anew with %s stored', (_, stored) => {
  expect(readTourState(stored)).toEqual(DEFAULT_TOUR)
})

it('draws a hole as round as it can be', () => {
  // Half the height of 10 limits the radius to 5, so the upright sides shrink to nothing: both V
  // commands stay where the arc ended.
  expect(roundedRectPath(0, 0, 20, 10, 16)).toBe(
    'M5 0H15A5 5 0 0 1 20 5V5A5 5 0 0 1 15 10H5A5 5 0 0 1 0 5V5A5 5 0 0 1 5 0Z',
  )
})
