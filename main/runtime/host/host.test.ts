/*
 * Runs a renderer host against a fake window. A small mutable world holds the clock, the window's
 * presence and its visibility, and deferred work piles up in a list until a test runs it. Each
 * test builds its own world, changes it between calls, and then looks at what was sent or at the
 * tour state. No real time passes, so an age limit is crossed by setting the clock.
 */
import { expect, test, vi } from 'vitest'
import { INITIAL_CREDIT_BALANCE_STATE } from '../../../shared/credits/balance'
import { createRendererHost } from './host'

function setUp() {
  const world = { now: 0, window: true, visible: true, later: [] as (() => void)[] }
  const sent: unknown[] = []
  const host = createRendererHost({
    send: (name, ...values) => {
      if (world.window) sent.push([name, ...values])
      return world.window
    },
    hasWindow: () => world.window,
    isWindowVisible: () => world.visible,
    showMainWindow: vi.fn(),
    getCreditBalance: () => INITIAL_CREDIT_BALANCE_STATE,
    now: () => world.now,
    defer: (run) => world.later.push(run),
  })
  const runLater = () => {
    // The list is emptied before the first run starts, so work deferred during a run stays for the
    // next call.
    for (const run of world.later.splice(0)) run()
  }
  /** What the window gets once it listens. */
  const greet = () => {
    // What was sent earlier is cleared, so the result holds just what this greeting brings.
    sent.length = 0
    host.hostReady()
    runLater()
    return sent.map((message) => (message as [string, { type: string }])[1])
  }
  return { host, world, sent, runLater, greet }
}

test('the window hears of changed fields only, and gets the whole state when it says hello', () => {
  const { host, sent } = setUp()
  host.setStatus({ active: true })
  expect(sent).toEqual([])
  expect(host.hostReady().status).toMatchObject({ active: true, sessionActive: false })
  // A new array with equal content counts as no change, and so does a repeated flag.
  host.setStatus({ active: true, rescueInFlightUids: [] })
  host.setStatus({ active: true, rescueInFlightUids: ['a'] })
  expect(sent).toEqual([['dictation-runtime:status', { rescueInFlightUids: ['a'] }]])
})

test('what waits for the window: the latest of each kind, unless it is stale', () => {
  const { host, world, greet } = setUp()
  host.navigate('history')
  host.notice('first')
  host.notice('second')
  host.publishTourOutput('not kept')
  expect(greet()).toEqual([
    { type: 'navigate', target: 'history' },
    { type: 'notice', level: 'error', message: 'second' },
  ])
  expect(greet()).toEqual([])

  host.hostGone()
  host.openFreeCredits()
  // The request was queued at 0 and is now 31,000 ms old, too old to be delivered.
  world.now = 31_000
  expect(greet()).toEqual([])
})

test('a request made before the page began to load waits as long as the page needs', () => {
  const { host, world, greet } = setUp()
  host.navigate('settings', { settingsSection: 'widget' })
  host.hostGone({ newPage: true })
  // One millisecond after the page began to load, so the next request gets no extra patience: at
  // 60,000 it is 59,999 ms old and is dropped, while the navigation from 0 still arrives.
  world.now = 1
  host.openFreeCredits()
  world.now = 60_000
  expect(greet()).toEqual([{ type: 'navigate', target: 'settings', settingsSection: 'widget' }])
})

test('a window that goes takes the tour and the queue with it', () => {
  const { host, world, runLater, sent, greet } = setUp()
  host.navigate('history')
  host.hostReady()
  host.setTourState({ ...host.getTourState(), active: true })
  // The window goes between its hello and the deferred delivery, which must then send nothing.
  host.hostGone()
  runLater()
  expect(sent).toEqual([])
  expect(host.getTourState().active).toBe(false)

  host.hostGone({ windowGone: true })
  world.window = false
  host.navigate('account')
  world.window = true
  expect(greet()).toEqual([])
})

test('takes go to the tour only while its window can be seen', () => {
  const { host, world } = setUp()
  host.setTourState({ ...host.getTourState(), active: true })
  world.visible = false
  expect(host.getTourState().active).toBe(false)
  world.visible = true
  expect(host.getTourState().active).toBe(true)
  host.hostGone()
  expect(host.getTourState().active).toBe(false)
})
