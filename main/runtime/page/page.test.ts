/*
 * Runs the main page's link against a fake window whose clock, presence and visibility are plain
 * fields that a test changes between calls. Deferred work is collected and run by hand, which lets
 * a test act between the window's hello and the delivery of what waited. Results are read from the
 * list of sent messages, from the returned snapshot or from the tour state.
 */
import { expect, test, vi } from 'vitest'
import { INITIAL_CREDIT_BALANCE_STATE } from '../../../shared/credits/balance'
import { createMainPage } from './page'

function setUp() {
  const world = { now: 0, window: true, visible: true, later: [] as (() => void)[] }
  const sent: unknown[] = []
  const page = createMainPage({
    send: (name, ...values) => {
      if (world.window) sent.push([name, ...values])
      // The answer decides what happens to an event: false sends it to the queue, provided a
      // window exists.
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
    for (const run of world.later.splice(0)) run()
  }
  /** What the window gets once it listens. */
  const greet = () => {
    sent.length = 0
    page.onReady()
    runLater()
    return sent.map((message) => (message as [string, { type: string }])[1])
  }
  return { page, world, sent, runLater, greet }
}

test('the window hears of changed fields only, and gets the whole state when it says hello', () => {
  const { page, sent } = setUp()
  page.setStatus({ active: true })
  expect(sent).toEqual([])
  expect(page.onReady().status).toMatchObject({ active: true, sessionActive: false })
  // Fields are compared by their JSON, so a fresh empty array equals the stored one and nothing is
  // sent.
  page.setStatus({ active: true, rescueInFlightUids: [] })
  page.setStatus({ active: true, rescueInFlightUids: ['a'] })
  expect(sent).toEqual([['dictation-runtime:status', { rescueInFlightUids: ['a'] }]])
})

test('what waits for the window: the latest of each kind, unless it is stale', () => {
  const { page, world, greet } = setUp()
  page.navigate('history')
  page.notice('first')
  page.notice('second')
  // Tour output bypasses the queue, so before the hello it is simply lost.
  page.publishTourOutput('not kept')
  expect(greet()).toEqual([
    { type: 'navigate', target: 'history' },
    { type: 'notice', level: 'error', message: 'second' },
  ])
  // The queue is emptied as it is delivered, so a second hello brings nothing.
  expect(greet()).toEqual([])

  page.onGone()
  page.openFreeCredits()
  world.now = 31_000
  expect(greet()).toEqual([])
})

test('a request made before the page began to load waits as long as the page needs', () => {
  const { page, world, greet } = setUp()
  page.navigate('settings', { settingsSection: 'widget' })
  page.onGone({ newPage: true })
  // Queued at 1, after the load noted at 0, this request falls under the 30,000 ms limit and is
  // 59,999 ms old at the greeting. The navigation was queued at 0, not later than the load, and is
  // exempt.
  world.now = 1
  page.openFreeCredits()
  world.now = 60_000
  expect(greet()).toEqual([{ type: 'navigate', target: 'settings', settingsSection: 'widget' }])
})

test('a window that goes takes the tour and the queue with it', () => {
  const { page, world, runLater, sent, greet } = setUp()
  page.navigate('history')
  page.onReady()
  page.setTourState({ ...page.getTourState(), active: true })
  // The deferred flush finds the page not ready and leaves the queue as it is; the later call with
  // windowGone empties it.
  page.onGone()
  runLater()
  expect(sent).toEqual([])
  expect(page.getTourState().active).toBe(false)

  page.onGone({ windowGone: true })
  world.window = false
  // Without a window the event is not queued at all, so nothing is left when one returns.
  page.navigate('account')
  world.window = true
  expect(greet()).toEqual([])
})

test('takes go to the tour only while its window can be seen', () => {
  const { page, world } = setUp()
  page.setTourState({ ...page.getTourState(), active: true })
  // Hiding only masks the stored tour, which shows again with the window; onGone replaces it for
  // good.
  world.visible = false
  expect(page.getTourState().active).toBe(false)
  world.visible = true
  expect(page.getTourState().active).toBe(true)
  page.onGone()
  expect(page.getTourState().active).toBe(false)
})
