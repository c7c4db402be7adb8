/*
 * Runs createFeedback against a fake backend and fake timers, and compares the requests that went
 * out. A transcription rating waits 600 ms before it is sent, so those tests move the clock by
 * hand; rating prompts are sent without a wait. The state object is returned as well, so that a
 * test can put up another output while an answer is still due.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { createRuntimeClock } from '../../../shared/clock'
import type { DictationControllerContext } from '../controller/context'
import { createTakeState } from '../controller/take'
import { createFeedback } from './feedback'

beforeEach(() => {
  vi.useFakeTimers()
  // Vitest runs a function returned from beforeEach as the cleanup after the test.
  return () => vi.useRealTimers()
})

/**
 * The spaces around the uid are deliberate: the next request is expected to carry it trimmed.
 */
function setUp(reply = async () => ({ data: { uid: ' row-1 ' } })) {
  const apiFetch = vi.fn(async (_url: string, _init: { body: string }) => ({
    ok: true,
    status: 200,
    json: reply,
    text: async () => '',
  }))
  const analytics = { capture: vi.fn(), captureException: vi.fn() }
  const s = { ...createTakeState(), lastFeedbackTranscript: { raw: 'raw words', polished: 'Polished.' } }
  const deps = { backend: { baseUrl: 'http://backend', apiFetch }, analytics, clock: createRuntimeClock() }
  // The cast lets two fields stand for the whole context; createFeedback reads nothing but deps
  // and s.
  const feedback = createFeedback({ deps, s } as unknown as DictationControllerContext)
  const sent = () => apiFetch.mock.calls.map(([url, { body }]) => [new URL(url).pathname, JSON.parse(body)])
  return { feedback, sent, s, apiFetch, analytics }
}

test('only the last of several quick ratings is sent, and a later one changes the same row', async () => {
  const { feedback, sent } = setUp()
  feedback.submitTranscriptionFeedback(true, [], '', 'widget')
  feedback.submitTranscriptionFeedback(false, [], '', 'widget')
  await vi.advanceTimersByTimeAsync(600)
  // A positive rating drops its issues and comment, and an empty surface becomes main-widget. The
  // uid comes from the answer to the first request.
  feedback.submitTranscriptionFeedback(true, ['ignored'], 'ignored', '')
  await vi.advanceTimersByTimeAsync(600)
  expect(sent()).toEqual([
    [
      '/transcription-feedback',
      {
        isAccurate: false,
        source: 'widget',
        issues: ['inaccurate'],
        rawTranscript: 'raw words',
        polishedTranscript: 'Polished.',
      },
    ],
    ['/transcription-feedback', { isAccurate: true, source: 'main-widget', uid: 'row-1' }],
  ])
})

test('a rating made during a send follows it and knows its row; one for the next output does not', async () => {
  let answer = (_: { data: { uid: string } }) => {}
  // The answer is held back until the test calls answer, which keeps the first send in progress.
  const { feedback, sent, s } = setUp(() => new Promise((resolve) => (answer = resolve)))
  feedback.submitTranscriptionFeedback(true, [], '', 'w')
  await vi.advanceTimersByTimeAsync(600)
  feedback.submitTranscriptionFeedback(false, ['names'], 'Wrong name', 'w')
  await vi.advanceTimersByTimeAsync(600)
  // The second rating's timer has fired, but its flush returned early because a send was under
  // way. The rating stays pending until that send ends.
  expect(sent()).toHaveLength(1)
  answer({ data: { uid: 'row-1' } })
  await vi.advanceTimersByTimeAsync(0)
  expect(sent()[1]?.[1]).toMatchObject({ uid: 'row-1', comment: 'Wrong name', issues: ['names'] })

  // A new transcript object marks a new output. The answer to the second request now belongs to
  // the old one, so its uid must not be stored.
  s.lastFeedbackTranscript = { raw: 'next', polished: 'Next.' }
  s.feedbackUid = null
  answer({ data: { uid: 'row-1' } })
  await vi.advanceTimersByTimeAsync(0)
  expect(s.feedbackUid).toBeNull()
})

test('prompts are answered and closed at once; a failure stays among us', async () => {
  const { feedback, sent, apiFetch, analytics } = setUp()
  await feedback.submitRatingPrompt('nps', 9, '')
  await feedback.dismissRatingPrompt('csat')
  expect(sent()).toEqual([
    ['/product-feedback', { prompt: 'nps', score: 9, source: 'native_widget' }],
    ['/rating-prompts/action', { prompt: 'csat', action: 'dismissed' }],
  ])
  apiFetch.mockRejectedValue(new Error('offline'))
  // The await also proves that the failure is swallowed: a rejection would fail the test here.
  await feedback.submitRatingPrompt('nps', 9, '')
  expect(analytics.captureException).toHaveBeenCalledWith(expect.any(Error), {
    source: 'widget.nps_feedback',
  })
})

test('nothing is sent after the runtime was switched off', async () => {
  const { feedback, sent } = setUp()
  feedback.submitTranscriptionFeedback(true, [], '', '')
  // Comes within the 600 ms wait, so both the timer and the pending rating are dropped.
  feedback.dispose()
  await vi.advanceTimersByTimeAsync(1000)
  expect(sent()).toEqual([])
})
