/*
 * Drives a whole session from start to stop, cancel or failure, with microphone, key and socket
 * all in the hands of the test. Nothing is answered by itself: a test lets the microphone open,
 * gives or refuses the key and opens the socket, in the order it wants to try. start goes as far
 * as a socket that is about to open, and record as far as the recording. Timers are fake, so each
 * limit is met by moving the clock. The results are read from the state, the frames sent and the
 * sound that was kept.
 */
import { EventEmitter } from 'node:events'
import { beforeEach, describe, expect, it, type Mock, vi } from 'vitest'
import type { WebSocket } from 'ws'
import { createRuntimeClock } from '../../../shared/clock'
import { QuotaExceededError } from '../../../shared/speech/quota-error'
import type { TemporaryKey } from '../../../shared/speech/temporary-key'
import { SonioxSession } from './session'

/** A websocket whose other end is the test. */
class Socket extends EventEmitter {
  readonly OPEN = 1
  readyState = 0
  bufferedAmount = 0
  sent: (string | Uint8Array)[] = []
  send(frame: string | Uint8Array): void {
    this.sent.push(frame)
  }
  /**
   * Tells of the opening within the call. What waits for it behind a promise goes on only after a
   * settle.
   */
  open(): void {
    this.readyState = 1
    this.emit('open')
  }
  close(code = 1000): void {
    if (this.readyState === 3) return
    this.readyState = 3
    this.emit('close', code)
  }
  say(message: object): void {
    this.emit('message', Buffer.from(JSON.stringify(message)))
  }
  frames = () =>
    this.sent.map((frame) =>
      typeof frame === 'string' ? (JSON.parse(frame).type ?? 'start') : frame.length / 32,
    )
}

/**
 * Loud enough to count as a voice, while the default level of 0 is silence. The time since the
 * last voice decides how long a stop waits for more sound.
 */
const LOUD = 20_000
const chunk = (ms: number, level = 0) => new Int16Array(ms * 16).fill(level)
const confirm = { tokens: [{ text: '<fin>', is_final: true }] }

let socket: Socket
let sockets: Socket[]
/**
 * This one and the two below answer the latest request only, since each new request puts its own
 * functions in their place.
 */
let micOpens: () => void
let giveKey: (key: TemporaryKey) => void
let refuseKey: (error: Error) => void
const fetchToken = vi.fn(
  (_userUid: string | null, _refusedKey?: string) =>
    new Promise<TemporaryKey>((resolve, reject) => {
      giveKey = resolve
      refuseKey = reject
    }),
)
let mic: { open: () => Promise<void>; close: Mock<() => void> }
let session: SonioxSession
let statuses: string[]

beforeEach(() => {
  vi.useFakeTimers()
  sockets = []
  statuses = []
  mic = {
    open: () =>
      new Promise((resolve) => {
        micOpens = resolve
      }),
    close: vi.fn(),
  }
  session = new SonioxSession({
    mic,
    onChange(immediate) {
      // Changes that are not immediate are left out, so the list holds the steps of the take and
      // no repeats for new words.
      if (immediate) statuses.push(session.getState().status)
    },
    warm: () => {},
    fetchToken,
    createSocket() {
      socket = new Socket()
      sockets.push(socket)
      return socket as unknown as WebSocket
    },
    log: () => {},
    clock: createRuntimeClock(),
  })
  return () => vi.useRealTimers()
})

const settle = () => vi.advanceTimersByTimeAsync(0)

/** Key and microphone are there, and the socket is about to open. */
async function start(): Promise<void> {
  // Awaiting this would hang, as the answers come below. The session has to ask for key and
  // microphone before its own first await, or giveKey and micOpens would not be set yet.
  void session.start({})
  giveKey({ apiKey: 'key', validUntilMs: 0 })
  micOpens()
  await settle()
}

async function record(): Promise<void> {
  await start()
  socket.open()
  await settle()
  expect(session.getState().status).toBe('recording')
}

describe('a stop', () => {
  it('sends what came before the connection, then asks for the last words', async () => {
    await start()
    session.pushAudio(chunk(30, LOUD))
    await settle()
    socket.open()
    await settle()
    session.pushAudio(chunk(20, LOUD))
    socket.say({
      tokens: [
        { text: ' hello', is_final: true },
        { text: ' wor', is_final: false },
      ],
    })

    // Kept for later, because the stop waits on timers that move only further down.
    const stopped = session.stop()
    // Sound that arrives just after the release still belongs to the take and has to go out before
    // 'finalize'.
    session.pushAudio(chunk(10, LOUD))
    await vi.advanceTimersByTimeAsync(100)
    expect(socket.frames()).toEqual(['start', 30, 20, 10, 'finalize'])
    expect(session.isCapturing()).toBe(false)
    socket.say({ tokens: [{ text: ' world', is_final: true }] })
    socket.say(confirm)
    expect(await stopped).toBe('hello world')
    expect(socket.frames().at(-1)).toBe(0)
    expect(session.lastStopIncomplete()).toBe(false)
    // 30, 20 and 10 ms at 16 samples each: what came before the connection and after the release
    // is kept too.
    expect(session.getCapturedAudio()).toHaveLength(60 * 16)
    expect(statuses).toEqual(['starting', 'recording', 'stopping', 'idle'])
  })

  // After 600 ms of silence the last word is through, and 'finalize' goes out at once. After 250
  // ms some of it may still be on its way, so the stop gives it 100 ms.
  it.each([
    // Silence since the last voice, and whether the last sound is waited for.
    [600, 0],
    [250, 100],
  ])('after %i ms of silence waits %i ms for the last sound', async (silence, drain) => {
    await record()
    // What was kept since the key went down is no sign of slow sound.
    session.pushAudio(chunk(500, LOUD))
    await vi.advanceTimersByTimeAsync(100)
    session.pushAudio(chunk(100, LOUD))
    await vi.advanceTimersByTimeAsync(silence)
    void session.stop()
    await settle()
    expect(socket.frames().includes('finalize')).toBe(drain === 0)
    await vi.advanceTimersByTimeAsync(drain)
    expect(socket.frames()).toContain('finalize')
  })

  it.each([
    ['is silent', 1500, () => {}],
    ['only reports progress', 3000, () => socket.say({ total_audio_proc_ms: 1 })],
  ])('gives up when the service %s', async (_, limit, progress) => {
    await record()
    session.pushAudio(chunk(10))
    // Only a guess, yet it is returned when no final words take its place.
    socket.say({ tokens: [{ text: 'so far' }] })
    const stopped = session.stop()
    // With this wait the session is looked at 1500 and 1700 ms after the stop, or 3000 and 3200.
    // The limit thus starts only after the wait for the last sound.
    await vi.advanceTimersByTimeAsync(100)
    const timer = setInterval(progress, 400)
    await vi.advanceTimersByTimeAsync(limit - 100)
    expect(session.getState().status).toBe('stopping')
    await vi.advanceTimersByTimeAsync(200)
    clearInterval(timer)
    expect(await stopped).toBe('so far')
    expect(session.lastStopIncomplete()).toBe(true)
  })

  it('gives what was heard when the connection is lost on the way', async () => {
    await record()
    session.pushAudio(chunk(10))
    socket.say({ tokens: [{ text: 'so far' }] })
    const stopped = session.stop()
    // By now 'finalize' is out, so the loss falls into the wait for the last words. It makes the
    // text incomplete but leaves no error, unlike a loss during the recording.
    await vi.advanceTimersByTimeAsync(150)
    socket.close(1006)
    await settle()
    expect(await stopped).toBe('so far')
    expect(session.lastStopIncomplete()).toBe(true)
    expect(session.getState().error).toBeNull()
  })

  // Counted from the stop, the socket opens after 250 or 350 ms. The first is still in time; the
  // second is too late and leaves the take incomplete, but its sound is kept.
  it.each([
    [150, 'finalize', false],
    [250, 'nothing', true],
  ])('waits for a connection that opens after %i ms', async (delay, _, incomplete) => {
    await start()
    session.pushAudio(chunk(30))
    setTimeout(() => socket.open(), 100 + delay)
    const stopped = session.stop()
    await vi.advanceTimersByTimeAsync(100 + delay)
    socket.say(confirm)
    await settle()
    expect(await stopped).toBe('')
    expect(session.lastStopIncomplete()).toBe(incomplete)
    expect(session.getCapturedAudio()).toHaveLength(30 * 16)
  })

  it('of a tap leaves nothing behind', async () => {
    const started = session.start({})
    session.pushAudio(chunk(10))
    expect(await session.stop()).toBe('')
    // start has to end as well, although neither key nor microphone was ever answered.
    await started
    expect(session.getState()).toMatchObject({ status: 'idle', error: null })
    expect(session.getCapturedAudio()).toHaveLength(0)
    expect(mic.close).toHaveBeenCalledTimes(1)
    // A key that comes after the end of the take must not open a socket.
    giveKey({ apiKey: 'late', validUntilMs: 0 })
    await settle()
    expect(sockets).toEqual([])
  })
})

it('says so when sound was too old to be sent', async () => {
  await start()
  session.pushAudio(chunk(10))
  // The first 10 ms have now waited 3500 ms for a connection and are dropped, while the 20 ms that
  // follow are fresh enough to be sent. Even a confirmed end is then incomplete, since the service
  // never heard the beginning.
  await vi.advanceTimersByTimeAsync(3500)
  session.pushAudio(chunk(20))
  socket.open()
  await settle()
  const stopped = session.stop()
  await vi.advanceTimersByTimeAsync(100)
  socket.say(confirm)
  await stopped
  expect(socket.frames().slice(0, 3)).toEqual(['start', 20, 'finalize'])
  expect(session.lastStopIncomplete()).toBe(true)
})

it('goes on with another key when the service refuses the first', async () => {
  await record()
  session.pushAudio(chunk(10))
  const refusal = { error_code: 401, error_message: 'Unknown key' }
  socket.say(refusal)
  session.pushAudio(chunk(20))
  expect(fetchToken).toHaveBeenLastCalledWith(null, 'key')
  // The refusal has led to a second request, so giveKey now answers that one.
  giveKey({ apiKey: 'other', validUntilMs: 0 })
  await settle()
  socket.open()
  await settle()
  session.pushAudio(chunk(30))
  // The new socket gets the 10 ms that the first had already heard and the 20 spoken without a
  // connection, then the 30 as they come.
  expect(socket.frames()).toEqual(['start', 10, 20, 30])
  expect(session.getState()).toMatchObject({ status: 'recording', error: null })

  // The key is changed once in a take. A second refusal ends it, with a rescue for what was said.
  socket.say(refusal)
  expect(session.getState()).toMatchObject({ error: 'Unknown key', rescue: { reason: 'frontend_error' } })
})

it('says nothing of a refused key once the take is given up', async () => {
  await record()
  socket.say({ error_code: 401 })
  giveKey({ apiKey: 'other', validUntilMs: 0 })
  await settle()
  // The second socket has not opened yet, so the cancel falls into the middle of the change of
  // keys.
  void session.cancel()
  await vi.advanceTimersByTimeAsync(100)
  expect(session.getState()).toMatchObject({ status: 'idle', error: null })
})

describe('a take that dies', () => {
  it.each([
    ['unexpected_socket_close', /interrupted during recording/, () => socket.close(1006)],
    ['frontend_error', /^Too busy$/, () => socket.say({ error_code: 503, error_message: 'Too busy' })],
    ['frontend_error', /^No microphone/, () => session.failCapture('No microphone')],
  ])('leaves sound and words for a rescue: %s', async (reason, error, breakIt) => {
    await record()
    session.pushAudio(chunk(10))
    socket.say({ tokens: [{ text: 'so far' }] })
    breakIt()
    // No time has passed since the failure, so the rescue has to be there as soon as breakIt
    // returns, with the words heard up to then.
    expect(session.getState().rescue).toEqual({ reason, transcriptSnapshot: 'so far' })
    await vi.advanceTimersByTimeAsync(100)
    expect(session.getState()).toMatchObject({ status: 'idle', error: expect.stringMatching(error) })
    expect(session.getCapturedAudio()).toHaveLength(160)
    expect(mic.close).toHaveBeenCalledTimes(1)
    // The key may be released a moment later.
    expect(await session.stop()).toBe('so far')
    // The late stop finds the take already over. It still hands out the words, marked as
    // incomplete.
    expect(session.lastStopIncomplete()).toBe(true)
  })

  it('at its start does so too, once the user has spoken', async () => {
    void session.start({})
    session.pushAudio(chunk(10))
    const quota = { used: 3, limit: 3, plan: 'free', message: 'All used up', resetsAt: null }
    refuseKey(new QuotaExceededError(quota))
    await settle()
    expect(session.getState()).toMatchObject({
      status: 'error',
      error: 'All used up',
      quotaError: quota,
      rescue: { reason: 'frontend_error' },
    })
    // The 10 ms were spoken before the key was refused, and at 16 samples each they are all still
    // there for the rescue.
    expect(session.getCapturedAudio()).toHaveLength(160)
    session.reset()
    expect(session.getState()).toMatchObject({ status: 'error', error: null })
  })
})

// Each row holds back one step: the key, the microphone, a key that is more than a space, or the
// opening of the socket. The limit is that of the missing step, and the blank key fails without a
// wait.
it.each([
  [8000, 'Getting a transcription key timed out after 8000ms.', () => micOpens()],
  [6000, 'Opening the microphone timed out after 6000ms.', () => giveKey({ apiKey: 'k', validUntilMs: 0 })],
  [0, 'Transcription API key is empty.', () => [micOpens(), giveKey({ apiKey: ' ', validUntilMs: 0 })]],
  [
    8000,
    'The connection timed out while opening.',
    () => [micOpens(), giveKey({ apiKey: 'k', validUntilMs: 0 })],
  ],
])('after %i ms says: %s', async (ms, error, proceed) => {
  void session.start({})
  proceed()
  await vi.advanceTimersByTimeAsync(ms)
  expect(session.getState()).toMatchObject({ status: 'error', error })
  // The microphone is closed once in each case, even where it never reported that it was open.
  expect(mic.close).toHaveBeenCalledTimes(1)
})

it('forgets a cancelled take, and lets the next one start at once', async () => {
  await record()
  session.pushAudio(chunk(10))
  socket.say({ tokens: [{ text: 'secret' }] })
  const cancelled = session.cancel()
  // The clock has to move before the await, in case the cancel waits on a timer; 60 ms are enough
  // for it to end.
  await vi.advanceTimersByTimeAsync(60)
  await cancelled
  expect(session.getState()).toMatchObject({ status: 'idle', transcriptCombined: '' })
  expect(session.getCapturedAudio()).toHaveLength(0)
  // record puts a new socket into the variable, and the old one is to speak once more.
  const old = socket
  await record()
  // Words that come late on the old socket must not get into the new take.
  old.say({ tokens: [{ text: 'late' }] })
  expect(session.getState().transcriptCombined).toBe('')
})
