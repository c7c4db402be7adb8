/*
 * Drives createWidgetProcess with a real child program and watches it through its messages, its
 * sound bytes and a count of exits. beforeEach writes the script to a temporary folder and creates
 * a widget, which a test may replace through `create` to set environment variables before it calls
 * start. The restart and stop tests fake only the timers, so delays are stepped by hand while
 * `poll` waits for the real child. afterEach kills whatever is left before it removes the folder.
 */
import { chmodSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest'
import type { WidgetBridgeMessage } from './channels'
import { createWidgetProcess, type WidgetProcess } from './process'

// A real program that says its process id, repeats what it hears, and exits when told.
const PROGRAM = `#!/usr/bin/env node
const say = (channel, payload) => console.log(JSON.stringify({ channel, payload }))
if (process.env.STUBBORN) process.on('SIGTERM', () => {})
if (process.env.TIDY) process.on('SIGTERM', () => process.exit(143))
require('fs').writeSync(Number(process.env.WIDGET_AUDIO_PIPE_FD), Buffer.from([1, 2, 3]))
console.log('  not json'); console.log(''); console.log('{}')
say('up', { pid: process.pid })
require('readline').createInterface({ input: process.stdin }).on('line', (line) => {
  const { channel, payload } = JSON.parse(line)
  if (channel === 'exit') process.exit(0)
  say('heard', payload)
})
`

let folder: string
let widget: WidgetProcess
let messages: WidgetBridgeMessage[]
let sound: Buffer[]
let exits: { count: number }

/**
 * The program says 'up' once per run, so the length of this list is the number of starts so far.
 */
const pids = () =>
  messages.filter(({ channel }) => channel === 'up').map(({ payload }) => (payload as { pid: number }).pid)

function create(env: Record<string, string> = {}) {
  // Holds on to this test's counter: a late exit of an earlier widget then adds to its own object,
  // not to the one that the next test has put in place.
  const counted = exits
  widget = createWidgetProcess({
    available: true,
    // The file name has to be WembrixWidget, because createWidgetProcess does not start a program
    // of another name.
    resolveBinaryPath: () => join(folder, 'WembrixWidget'),
    hideFromScreenSharing: true,
    env,
    isQuitting: () => false,
    onMessage: (message) => messages.push(message),
    onPcm: (chunk) => sound.push(chunk),
    onExit: () => counted.count++,
    // Greets each new program, which repeats the payload as 'heard' with 'first'. That answer
    // proves that both directions work.
    onSpawned: () => tell('hello', 'first'),
  })
}

/** The program that plays the widget here understands words of its own. */
const tell = (channel: string, payload?: string) => widget.send({ channel, payload } as never)

beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), 'widget-'))
  writeFileSync(join(folder, 'WembrixWidget'), PROGRAM)
  // Without the execute bit the system would refuse to run the script.
  chmodSync(join(folder, 'WembrixWidget'), 0o755)
  messages = []
  sound = []
  exits = { count: 0 }
  create()
})
afterEach(() => {
  vi.useRealTimers()
  // Real timers come back first, so that the forced kill set up by stop does not hang on a fake
  // clock. The loop below then ends at once any program that ignores SIGTERM.
  widget.stop()
  for (const pid of pids()) {
    try {
      process.kill(pid, 'SIGKILL')
    } catch {
      // Gone already.
    }
  }
  rmSync(folder, { recursive: true })
})

describe('the widget program', () => {
  it('is spoken to in lines and sends sound beside them', async () => {
    widget.start()
    // The second start must do nothing, which the single process id below confirms.
    widget.start()
    await expect.poll(() => messages.at(-1)).toEqual({ channel: 'heard', payload: 'first' })
    expect(pids()).toHaveLength(1)
    // The pipe may deliver the three bytes in one chunk or several, so they are joined before the
    // comparison.
    expect(Buffer.concat(sound)).toEqual(Buffer.from([1, 2, 3]))
  })

  it('comes back after an exit that nobody asked for, ever more slowly, and then no more', async () => {
    // setImmediate and performance stay real, since poll needs both.
    vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'], shouldAdvanceTime: false })
    widget.start()
    // The delay is 2000 ms doubled per restart. The first run's ten-second check falls due at
    // 10,000 ms, in the wait between 6,000 and 14,000 when nothing runs, so it does not reset the
    // count.
    for (const [round, delay] of [2000, 4000, 8000].entries()) {
      await poll(() => pids().length === round + 1)
      tell('exit')
      await poll(() => exits.count === round + 1)
      vi.advanceTimersByTime(delay - 1)
      expect(widget.isRunning()).toBe(false)
      vi.advanceTimersByTime(1)
      expect(widget.isRunning()).toBe(true)
    }
    // The fourth run is the third restart and uses up the allowance, so its exit sets no further
    // timer.
    await poll(() => pids().length === 4)
    tell('exit')
    await poll(() => exits.count === 4)
    vi.advanceTimersByTime(60_000)
    expect(widget.isRunning()).toBe(false)
  })

  // With {} the program dies of the signal itself; with TIDY it catches the signal and exits with
  // code 143. Both must count as a shutdown.
  it.each<Record<string, string>>([{}, { TIDY: '1' }])(
    'stays down after a shutdown signal from outside (%o)',
    async (env) => {
      create(env)
      vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
      widget.start()
      await poll(() => pids().length === 1)
      process.kill(pids()[0] as number, 'SIGTERM')
      await poll(() => exits.count === 1)
      vi.advanceTimersByTime(60_000)
      expect(widget.isRunning()).toBe(false)
    },
  )

  it('never runs twice when it is started while the old one is still leaving', async () => {
    create({ STUBBORN: '1' })
    vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
    widget.start()
    await poll(() => pids().length === 1)
    widget.stop()
    // False at once, although the program ignores SIGTERM and lives on: the signal has been sent,
    // and that is what isRunning goes by.
    expect(widget.isRunning()).toBe(false)
    // Remembered until the old program is gone. It takes the SIGKILL after 3000 ms to bring that
    // about.
    widget.start()
    expect(exits.count).toBe(0)
    vi.advanceTimersByTime(3000)
    await poll(() => pids().length === 2)
    expect(exits.count).toBe(1)
    expect(widget.isRunning()).toBe(true)
  })

  it('counts as not started when there is no such program', () => {
    // For a missing file spawn returns a child without a process id and reports the error later as
    // an event, so start must not take it for running.
    rmSync(join(folder, 'WembrixWidget'))
    widget.start()
    expect(widget.isRunning()).toBe(false)
  })
})

/** Waits on the real event loop while the timers stand still. */
async function poll(ready: () => boolean): Promise<void> {
  // Real time, so a condition that is not met fails after five seconds even while the timers are
  // fake.
  const end = performance.now() + 5000
  while (!ready()) {
    if (performance.now() > end) throw new Error('waited in vain')
    await new Promise((next) => setImmediate(next))
  }
}
