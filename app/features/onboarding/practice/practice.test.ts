/*
 * Checks the logic behind demo takes without a microphone or a server: which gesture starts or
 * ends a take, which tone and job a phase gets, and how answers and errors are read. The gesture
 * tests run the real take control on a fake engine from rehearse, whose begin stays pending until
 * the test calls recordsNow. That lets a test place a release or a cancel before the recording
 * starts. The other tests pass plain values and canned responses.
 */
import { expect, it, vi } from 'vitest'
import { LEARN_PHASE_CONFIG, resolveLearnPhaseToneId, type ToneOption, toLearnTones } from '../learn/phases'
import { explainFailure } from './failure'
import { processDemoTake, toDemoJob } from './processing'
import { createTakeControl } from './take-control'

type Status = ReturnType<Parameters<typeof createTakeControl>[0]['getStatus']>

function rehearse() {
  // The status stays 'idle' while begin is pending, so it is the control's own marker, not the
  // engine, that makes a command count as coming during the start.
  let status: Status = 'idle'
  let recordsNow = () => {}
  const rest = async () => {
    status = 'idle'
  }
  const engine = {
    begin: vi.fn(
      () =>
        new Promise<void>((resolve) => {
          // The status has to change before the promise resolves, because the control checks for
          // 'recording' as soon as begin has settled.
          recordsNow = () => {
            status = 'recording'
            resolve()
          }
        }),
    ),
    end: vi.fn(rest),
    cancel: vi.fn(rest),
    getStatus: () => status,
  }
  const control = createTakeControl(engine)
  const press = () => control.react({ action: 'start-recording', nativeTrigger: 'fn_key' })
  const release = () => control.react({ action: 'stop-recording' })
  const toggle = () => control.react({ action: 'toggle-recording' })
  // recordsNow is wrapped because begin replaces the variable; handing out its value here would
  // give tests the first, empty function.
  return { engine, control, press, release, toggle, recordsNow: () => recordsNow() }
}

it('ends a take whose key came up before it had begun', async () => {
  const { engine, press, release, recordsNow } = rehearse()
  // The press is not awaited yet: its promise settles only after recordsNow, so waiting here would
  // hang the test.
  const take = press()
  await release()
  expect(engine.end).not.toHaveBeenCalled()
  recordsNow()
  await take
  expect(engine.end).toHaveBeenCalledOnce()
})

it('goes on with a take whose key is held again by then', async () => {
  const { engine, press, release, recordsNow } = rehearse()
  const take = press()
  await release()
  // This second press counts as 'hold': it takes back the release and begins no second take. The
  // release further down then finds a running recording and ends it directly.
  await press()
  recordsNow()
  await take
  expect(engine.begin).toHaveBeenCalledOnce()
  expect(engine.end).not.toHaveBeenCalled()
  await release()
  expect(engine.end).toHaveBeenCalledOnce()
})

it('leaves no microphone open when a take is cancelled that has just begun', async () => {
  const { engine, control, press, recordsNow } = rehearse()
  const take = press()
  await control.react({ action: 'cancel-recording' })
  // The recording starts after the cancel. The control sees that its marker is gone and cancels a
  // second time, which brings the status back to 'idle'.
  recordsNow()
  await take
  expect(engine.getStatus()).toBe('idle')
  expect(engine.end).not.toHaveBeenCalled()
})

it('begins and ends hands-free, and does not mind other gestures', async () => {
  const { engine, control, toggle, recordsNow } = rehearse()
  // At rest a stop has nothing to end, and the other two are ignored because they come without the
  // 'fn_key' trigger.
  for (const action of ['set-tone', 'prepare-recording', 'stop-recording']) await control.react({ action })
  expect(engine.begin).not.toHaveBeenCalled()
  const take = toggle()
  recordsNow()
  await take
  await toggle()
  expect(engine.end).toHaveBeenCalledOnce()
})

const tone = (id: string, label: string): ToneOption => ({ id, label, description: '', promptKeywords: [] })

it('finds a style for every phase, or adds one', () => {
  expect(toLearnTones([]).map(({ id }) => id)).toEqual(['neutral', 'professional', 'friendly', 'email'])
  // Case and outer spaces do not count: ' professional ' is found for slack, ahead of
  // 'Professional Plus'. For email, 'Formal E-Mail' goes before the plain 'Email'. None of these
  // is neutral, so that one is added at the end.
  const own = [
    tone('a', 'Professional Plus'),
    tone('b', 'Formal E-Mail'),
    tone('c', ' professional '),
    tone('d', 'Email'),
  ]
  expect(resolveLearnPhaseToneId('email', own)).toBe('b')
  expect(resolveLearnPhaseToneId('slack', own)).toBe('c')
  expect(toLearnTones(own).at(-1)).toMatchObject({ id: 'neutral', label: 'Neutral' })
})

it('asks for the style in words, and applies a command to the selected text', () => {
  const { additionalInstructions } = LEARN_PHASE_CONFIG.email
  expect(toDemoJob('email', 'hello', 'a note', tone('x', 'Email'))).toMatchObject({
    text: 'hello',
    instructions: `${additionalInstructions} Write it in a email style.`,
  })
  const neutral = tone('neutral', 'Neutral')
  // With a selection the spoken words become the instruction and the selection becomes the text.
  expect(toDemoJob('polish', 'shorter', 'a note', neutral)).toMatchObject({
    text: 'a note',
    instructions: 'shorter',
  })
  // As long as no text is selected, the spoken words themselves are worked on.
  expect(toDemoJob('polish', 'shorter', ' ', neutral)).toMatchObject({
    text: 'shorter',
    instructions: LEARN_PHASE_CONFIG.polish.additionalInstructions,
  })
})

it('takes no refusal for an answer', async () => {
  const job = { text: 'hello', toneId: 'neutral', appName: 'Slack', instructions: '' }
  const answer = (body: unknown, init?: ResponseInit) => async () => Response.json(body, init)
  const data = { cleanedTranscript: ' Hello. ' }
  expect(await processDemoTake(answer({ data }), job, 'soniox', 'p1')).toBe('Hello.')
  // An answer without a cleaned transcript falls back to the words of the job, while a refused
  // request rejects with its status in the message.
  expect(await processDemoTake(answer({}), job, 'soniox', 'p1')).toBe('hello')
  await expect(processDemoTake(answer({ data }, { status: 402 }), job, 'soniox', 'p1')).rejects.toThrow('402')
})

// The first error reads like a lost connection, but its 'HTTP 500' shows that the service was
// reached, so it gets the general message.
it.each([
  [
    'Failed to fetch transcription token: HTTP 500 (busy)',
    "Wembrix couldn't complete that. Please try again.",
  ],
  ['fetch failed', "Wembrix can't be reached right now. Please try again in a moment."],
  ['Microphone permission was denied.', 'Microphone permission was denied.'],
])('explains "%s" by "%s"', (error, explanation) => {
  vi.stubGlobal('navigator', { onLine: true })
  expect(explainFailure(error)).toBe(explanation)
  vi.unstubAllGlobals()
})
