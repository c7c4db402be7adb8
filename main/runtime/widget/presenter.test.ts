/*
 * Checks what the widget is told, first through the pure projections and then through a presenter
 * whose messages land in an array. `setUp` makes that presenter with a view the test can swap, and
 * reading the messages also empties the array, so each expectation covers just what came since the
 * last one. Fake timers stand in for the time a toast or card stays open.
 */
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest'
import { createRuntimeClock } from '../../../shared/clock'
import { WIDGET_BRIDGE_CHANNELS as channels, type WidgetBridgeMessage } from '../../desktop/widget/channels'
import { createWidgetPresenter } from './presenter'
import { buildReviewPatch, buildShellState, derivePhase, type WidgetView } from './projections'

const neutral = { id: 'n', label: 'Neutral', description: '', promptKeywords: ['x'] }
/**
 * Overrides are shallow: a test that passes `engine` or `usage` has to give the whole object.
 */
const view = (fields: Partial<WidgetView> = {}): WidgetView => ({
  engine: { status: 'idle', audioLevel: 0, audioSamples: [] },
  recordingStartPending: false,
  isProcessing: false,
  isPolishing: false,
  suppressed: false,
  isLocked: false,
  nativeTrigger: 'fn_key',
  hotkeyLabel: 'Fn Fn',
  usage: {
    loaded: true,
    canUseCloud: true,
    cloudBlockedMessage: null,
    canUseEveryday: true,
    overdrawnCredits: 0,
    effectiveSttMode: 'soniox',
  },
  toneOptions: [neutral],
  toneId: 'n',
  defaultToneId: 'n',
  ...fields,
})

function setUp() {
  const messages: WidgetBridgeMessage[] = []
  let current = view()
  const presenter = createWidgetPresenter({
    send: (message) => messages.push(message),
    clock: createRuntimeClock(),
    getView: () => current,
    // Flushes at once instead of at the end of the turn, so the tests can look at the messages
    // right after a call.
    invalidate: () => presenter.flush(),
  })
  presenter.flush()
  return {
    presenter,
    // Starts from the defaults each time, not from the view before: `change({})` ends a recording
    // or a lock.
    change: (fields: Partial<WidgetView>) => {
      current = view(fields)
      presenter.flush()
    },
    /** What was sent since the last look, each by the last word of its channel. */
    sent: () => messages.splice(0),
    // Empties the array of the other channels' messages too. A card counts before its fallback
    // toast, and null means that nothing is open.
    overlays: () =>
      messages
        .splice(0)
        .filter(({ channel }) => channel === channels.OVERLAY_PATCH)
        .map(({ payload }) => {
          const { toast, pasteText } = payload as { toast: string | null; pasteText: string | null }
          return pasteText ?? toast
        }),
  }
}

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

describe('the phase', () => {
  // Suppression wins even over a running engine. Processing keeps the recording look unless it
  // polishes a selection or began in the command bubble.
  const recording = { status: 'recording', audioLevel: 0, audioSamples: [] } as const
  it.each([
    [{}, 'idle'],
    [{ recordingStartPending: true }, 'recording'],
    [{ engine: recording }, 'recording'],
    [{ engine: recording, suppressed: true }, 'idle'],
    [{ isProcessing: true }, 'recording'],
    [{ isProcessing: true, nativeTrigger: 'command_bubble' }, 'idle'],
    [{ isProcessing: true, isPolishing: true }, 'idle'],
  ] as [Partial<WidgetView>, string][])('with %j is %s', (fields, phase) => {
    expect(derivePhase(view(fields))).toBe(phase)
  })
})

it('tells whether dictation is blocked in the mode that would run', () => {
  // The cloud is out of reach, but the mode that would run is the everyday one, which is still
  // allowed: pro is locked and dictation is not blocked.
  const usage = { ...view().usage, canUseCloud: false, effectiveSttMode: 'macos-speech' as const }
  expect(buildShellState(view({ usage }), 'idle')).toMatchObject({
    widgetMode: 'everyday',
    dictationBlocked: false,
    proModeLocked: true,
  })
})

it('names a style that has gone by the one that stands in for it', () => {
  // The id goes out unchanged while the label comes from the default tone 'n'. With no tones at
  // all, the fixed word is left.
  expect(buildReviewPatch(view({ toneId: 'gone' }))).toMatchObject({
    activeToneId: 'gone',
    toneLabel: 'Neutral',
  })
  expect(buildReviewPatch(view({ toneOptions: [] })).toneLabel).toBe('Tone')
})

it('sends everything once, then only what changed', () => {
  const { change, sent, presenter } = setUp()
  const everything = [
    channels.STATE_CHANGED,
    channels.SHELL_STATE_CHANGED,
    channels.RECORDING_PATCH,
    channels.REVIEW_PATCH,
    channels.OVERLAY_PATCH,
  ]
  expect(sent().map(({ channel }) => channel)).toEqual(everything)
  presenter.flush()
  expect(sent()).toEqual([])

  // Levels are rounded to 24 steps: 0.5 gives 12 and 0.51 gives 12.24, rounded to 12 as well, so
  // nothing is sent. The samples aren't rounded that way, so 0.5 to 0.6 is sent.
  const level = (audioLevel: number, bar = 0.5) =>
    change({ engine: { status: 'recording', audioLevel, audioSamples: [bar] } })
  level(0.5)
  // Drops the messages about the start of the recording, which changes the shell state as well.
  sent()
  level(0.51)
  expect(sent()).toEqual([])
  level(0.51, 0.6)
  expect(sent().map(({ channel }) => channel)).toEqual([channels.RECORDING_PATCH])

  presenter.resync()
  expect(sent().map(({ channel }) => channel)).toEqual(everything)
})

describe('toasts and cards', () => {
  it('close by themselves unless they persist, for a fresh widget program as well', () => {
    const { presenter, overlays } = setUp()
    overlays()
    presenter.showToast(' hello ')
    vi.advanceTimersByTime(7000)
    expect(overlays()).toEqual(['hello', null])
    presenter.showDialog('card')
    vi.advanceTimersByTime(7000)
    expect(overlays()).toEqual(['card', null])
    // The persisting card has been sent, so the next one may replace it at once; it does not come
    // back when that one's 3000 ms are over.
    presenter.showDialog('stays', { persist: true })
    presenter.showDialog('leaves', { dismissAfterMs: 3000 })
    vi.advanceTimersByTime(60_000)
    expect(overlays()).toEqual(['stays', 'leaves', null])
    // The fresh program gets the empty overlay, not the card that has closed.
    presenter.resync()
    expect(overlays()).toEqual([null])
  })

  it('open anew when shown again', () => {
    const { presenter, overlays } = setUp()
    overlays()
    const offline = () => presenter.showDialog('offline', { dismissAfterMs: 3000 })
    offline()
    offline()
    // The second call closes the card and reopens it from a timer of 0 ms, which has to fire
    // before the card is sent again.
    vi.advanceTimersByTime(0)
    expect(overlays()).toEqual(['offline', null, 'offline'])
    const credits = () => presenter.showDialog('credits', { persist: true })
    credits()
    // A persisting card has no time to restart, so showing it again sends nothing. Only after it
    // was closed does the same card go out anew.
    credits()
    presenter.cardClosed('credits')
    credits()
    expect(overlays()).toEqual(['credits', null, 'credits'])
  })

  it('give way to one another, and that of the texts that wait comes back', () => {
    const { presenter, change, overlays } = setUp()
    overlays()
    presenter.showReadyCard('ready')
    presenter.showToast('hello')
    vi.advanceTimersByTime(7000)
    // The ready card hides while a take starts and while the screen is locked. Going from one to
    // the other sends no second null, since the overlay is empty in both.
    change({ recordingStartPending: true })
    presenter.clearOverlay()
    change({ isLocked: true })
    change({})
    expect(overlays()).toEqual(['ready', 'hello', 'ready', null, 'ready'])
    // The toast has gone, so closing it by its text must not hit the ready card. Releasing that
    // card changes nothing in sight, but now `clearOverlay` can take it away.
    presenter.cardClosed('hello')
    presenter.releaseReadyCard()
    expect(overlays()).toEqual([])
    presenter.clearOverlay()
    expect(overlays()).toEqual([null])
  })

  it('stay away while the widget is to show nothing, except for forced cards', () => {
    const { presenter, change, overlays } = setUp()
    change({ suppressed: true })
    overlays()
    presenter.showToast('no')
    presenter.showDialog('no')
    // `force` gets past the suppression, which dropped the toast and the plain card without
    // keeping them for later.
    presenter.showDialog('credits', { force: true, persist: true })
    expect(overlays()).toEqual(['credits'])
  })
})
