/*
 * Plays the speech service for a take in the cloud: tests open, answer and break fake sockets,
 * then compare the frames that reached them and the result of finish. Each test sets up its take
 * with begin, and timers are fake, so a wait inside the recognizer passes only when the test moves
 * the clock. Helpers speak to the newest socket, so after a lost connection they reach its
 * successor.
 */
import { EventEmitter } from 'node:events'
import { beforeEach, describe, expect, it, vi } from 'vitest'
import type { WebSocket } from 'ws'
import { createRuntimeClock } from '../../../shared/clock'
import { QuotaExceededError } from '../../../shared/speech/quota-error'
import type { TemporaryKey } from '../../../shared/speech/temporary-key'
import type { Recognizer } from '../recognizer'
import { recognizeInCloud } from './recognizer'

/** A websocket whose other end is the test. */
class Socket extends EventEmitter {
  readonly OPEN = 1
  /**
   * Counts as in the WebSocket standard: 0 connecting, 1 open, 2 closing, 3 closed.
   */
  readyState = 0
  bufferedAmount = 0
  sent: (string | Uint8Array)[] = []
  send(frame: string | Uint8Array): void {
    this.sent.push(frame)
  }
  async open(): Promise<void> {
    this.readyState = 1
    this.emit('open')
    await settle()
  }
  close(code = 1000): void {
    // Both the test and the recognizer may close a socket, but its end is told once.
    if (this.readyState === 3) return
    this.readyState = 3
    this.emit('close', code)
  }
  say(message: object): void {
    this.emit('message', Buffer.from(JSON.stringify(message)))
  }
  /**
   * Makes frames short enough to compare: a message gives its type, or 'start' when it has none,
   * and sound gives its milliseconds. With 16 samples of 2 bytes a millisecond, 960 bytes read as
   * 30 and an empty frame as 0.
   */
  frames = () =>
    this.sent.map((frame) =>
      typeof frame === 'string' ? (JSON.parse(frame).type ?? 'start') : frame.length / 32,
    )
}

const sound = (ms: number) => new Int16Array(ms * 16)
const words = (text: string) => ({ tokens: [{ text, is_final: true }] })
const confirm = words('<fin>')
/**
 * The expiry plays no part here, as the recognizer reads only apiKey.
 */
const key = async (): Promise<TemporaryKey> => ({ apiKey: 'key', validUntilMs: 0 })
/**
 * Moves no time, but lets promises and timers that are already due run.
 */
const settle = () => vi.advanceTimersByTimeAsync(0)

let sockets: Socket[]
let fetchToken: ReturnType<
  typeof vi.fn<(userUid: string | null, refusedKey?: string) => Promise<TemporaryKey>>
>
let heard: string[]
let refused: ReturnType<typeof vi.fn<(error: Error) => void>>
const warm = vi.fn()
let take: Recognizer

beforeEach(() => {
  vi.useFakeTimers()
  sockets = []
  fetchToken = vi.fn(key)
  heard = []
  refused = vi.fn()
  return () => vi.useRealTimers()
})

const socket = () => sockets.at(-1)!

async function begin(): Promise<void> {
  take = recognizeInCloud(
    {
      warm,
      fetchToken,
      createSocket() {
        sockets.push(new Socket())
        return socket() as unknown as WebSocket
      },
      log() {},
      clock: createRuntimeClock(),
    },
    {},
    { onTranscript: ({ combined }) => void heard.push(combined), onRefused: refused },
  )
  // The key comes through promises, so the socket exists only after this.
  await settle()
}

it('sends what came before the connection, then asks for the last words', async () => {
  await begin()
  take.hear(sound(30))
  await socket().open()
  take.hear(sound(20))
  const finished = take.finish({ isSilent: false })
  await settle()
  expect(socket().frames()).toEqual(['start', 30, 20, 'finalize'])
  socket().say({ tokens: [{ text: ' hello' }] })
  socket().say(words(' hello world'))
  socket().say(confirm)
  expect(await finished).toEqual({ text: 'hello world', incomplete: false, error: null })
  // The empty frame is the sign that no more sound will come.
  expect(socket().frames().at(-1)).toBe(0)
})

it('tells what it hears, also in the middle of a word', async () => {
  await begin()
  await socket().open()
  socket().say({ tokens: [{ text: ' hel', is_final: true }, { text: 'lo wor' }] })
  expect(heard).toEqual(['hello wor'])
})

// The take lasts 4000 ms, in 40 pieces. A service that opens at 3000 finds somebody speaking; one
// that opens at 8000 comes 4000 ms after the release, within the 10,000 that finish allows.
it.each([3000, 8000])('sends all of it to a service that opens after %i ms', async (ms) => {
  await begin()
  for (let at = 0; at < 4000; at += 100) {
    if (at === ms) await socket().open()
    take.hear(sound(100))
    await vi.advanceTimersByTimeAsync(100)
  }
  const finished = take.finish({ isSilent: false })
  await vi.advanceTimersByTimeAsync(Math.max(0, ms - 4000))
  if (ms > 4000) await socket().open()
  expect(socket().frames()).toEqual(['start', ...Array(40).fill(100), 'finalize'])
  // It has a lot to work through.
  for (let at = 0; at < 3500; at += 500) {
    await vi.advanceTimersByTimeAsync(500)
    // The rising number shows that the service is at work, so finish waits these 3500 ms. In the
    // next test the number stands still, and finish gives up after about 3000.
    socket().say({ total_audio_proc_ms: at })
  }
  socket().say(words('all'))
  socket().say(confirm)
  expect(await finished).toMatchObject({ text: 'all', incomplete: false })
  expect(sockets).toHaveLength(1)
})

// Each limit is looked at 100 ms before and 100 ms after. What was heard is returned, but as
// incomplete because no '<fin>' came; error stays null, since no connection failed.
it.each([
  ['is silent', 1500, () => {}],
  ['only reports progress', 3000, () => socket().say({ total_audio_proc_ms: 1 })],
])('gives what was heard when the service %s', async (_, limit, progress) => {
  await begin()
  await socket().open()
  take.hear(sound(10))
  socket().say(words('so far'))
  const done = vi.fn()
  const finished = take.finish({ isSilent: false }).then(done)
  const timer = setInterval(progress, 400)
  await vi.advanceTimersByTimeAsync(limit - 100)
  expect(done).not.toHaveBeenCalled()
  await vi.advanceTimersByTimeAsync(200)
  clearInterval(timer)
  await finished
  expect(done).toHaveBeenCalledWith({ text: 'so far', incomplete: true, error: null })
})

describe('the network fails', () => {
  it.each([
    ['while somebody speaks', false, false],
    ['in the last moment', true, false],
    ['and is about to as the key is released', true, true],
  ])('%s: the next connection hears all of it', async (_, isFinishing, isClosing) => {
    await begin()
    await socket().open()
    take.hear(sound(10))
    socket().say(words('so'))
    // The socket is closing but has not said so yet, so finish still turns to it and learns of the
    // loss from the close below. Its second try then goes to the next connection.
    if (isClosing) socket().readyState = 2
    const early = isFinishing && take.finish({ isSilent: false })
    await settle()
    socket().close(1006)
    if (!early) take.hear(sound(20))
    await vi.advanceTimersByTimeAsync(1000)
    await socket().open()
    const finished = early || take.finish({ isSilent: false })
    await settle()
    // The new socket gets the take from its beginning, with the 20 ms that were spoken while there
    // was no connection.
    expect(socket().frames()).toEqual(['start', 10, ...(early ? [] : [20]), 'finalize'])
    // This connection heard everything anew, so its text takes the place of the earlier 'so' and
    // is not added to it.
    socket().say(words('so much'))
    socket().say(confirm)
    expect(await finished).toEqual({ text: 'so much', incomplete: false, error: null })
  })

  it('again and again: a service that ends each connection at once has a second between two', async () => {
    await begin()
    take.hear(sound(10))
    // The first loss is made good at once. Later ones come within 5000 ms of the one before and
    // wait 1000 ms, so a new socket appears about once a second.
    for (let at = 0; at < 5000; at += 100) {
      if (socket().readyState === 0) await socket().open()
      socket().say({ error_code: 503, error_message: 'busy' })
      await vi.advanceTimersByTimeAsync(100)
    }
    expect(sockets.length).toBeGreaterThan(4)
    expect(sockets.length).toBeLessThan(8)
  })

  it('from the beginning: it tries until the end of the take, and says why', async () => {
    fetchToken.mockRejectedValue(new Error('getaddrinfo ENOTFOUND backend'))
    await begin()
    take.hear(sound(10))
    // Attempts are a second apart. A plain network failure does not end the take, so its text
    // comes out only with the result of finish.
    await vi.advanceTimersByTimeAsync(5000)
    expect(refused).not.toHaveBeenCalled()
    const error = 'getaddrinfo ENOTFOUND backend'
    expect(await take.finish({ isSilent: false })).toEqual({ text: '', incomplete: true, error })
    const tries = fetchToken.mock.calls.length
    expect(tries).toBeGreaterThan(4)
    // finish cuts the pause short for one last attempt, which is already in the count. After it no
    // timer may ask for a key again.
    await vi.advanceTimersByTimeAsync(5000)
    expect(fetchToken).toHaveBeenCalledTimes(tries)
  })

  // The key is there but the socket never opens, so finish uses up its whole patience, to the
  // millisecond, and then closes the socket.
  it.each([
    [false, 10_000],
    [true, 200],
  ])('without an answer: nobody waits for ever, least of all for silence (%s)', async (isSilent, ms) => {
    await begin()
    take.hear(sound(10))
    const done = vi.fn()
    void take.finish({ isSilent }).then(done)
    await vi.advanceTimersByTimeAsync(ms - 1)
    expect(done).not.toHaveBeenCalled()
    await vi.advanceTimersByTimeAsync(1)
    expect(done).toHaveBeenCalledWith(expect.objectContaining({ text: '', incomplete: true }))
    expect(socket().readyState).toBe(3)
  })
})

it('goes on with another key when the service refuses the first', async () => {
  await begin()
  await socket().open()
  take.hear(sound(10))
  socket().say({ error_code: 401, error_message: 'Unknown key' })
  await settle()
  // The refused key goes along so that another one is fetched; null stands for the user that the
  // options left out.
  expect(fetchToken).toHaveBeenLastCalledWith(null, 'key')
  await socket().open()
  expect(socket().frames()).toEqual(['start', 10])
})

// Two refusals that another attempt would not mend, one from the request for a key and one from
// the socket. The recognizer tells the second by the text of its message.
it('says at once when the account may not dictate', async () => {
  const quota = { used: 3, limit: 3, plan: 'free', message: 'All used up', resetsAt: null }
  fetchToken.mockRejectedValueOnce(new QuotaExceededError(quota))
  await begin()
  expect(refused).toHaveBeenCalledWith(new QuotaExceededError(quota))
  await begin()
  await socket().open()
  socket().say({ error_code: 402, error_message: 'You are out of credits' })
  expect(refused).toHaveBeenLastCalledWith(new Error('You are out of credits'))
})

it('tells the service of the end of a cancelled take before it closes, and prepares the next one', async () => {
  await begin()
  await socket().open()
  take.hear(sound(10))
  // The beginning of the take has warmed the connection too, and only the call after the cancel is
  // to be counted.
  warm.mockClear()
  take.abandon()
  socket().say(words('late'))
  // The empty frame goes out at once, and the socket stays open 40 ms longer for it. Words that
  // arrive meanwhile are not passed on.
  await vi.advanceTimersByTimeAsync(39)
  expect([socket().frames(), socket().readyState, heard]).toEqual([['start', 10, 0], 1, []])
  await vi.advanceTimersByTimeAsync(1)
  expect(socket().readyState).toBe(3)
  expect(warm).toHaveBeenCalledOnce()
})

it('opens nothing for a take that is given up', async () => {
  await begin()
  take.abandon()
  expect(socket().readyState).toBe(3)
  // Holds the key back, so that the take is given up while it waits. The recognizer looks again
  // once the key is there and makes no socket; the one that is counted belongs to the first take.
  let giveKey = (_: TemporaryKey): void => {}
  fetchToken.mockReturnValueOnce(
    new Promise((resolve) => {
      giveKey = resolve
    }),
  )
  await begin()
  take.abandon()
  giveKey(await key())
  await vi.advanceTimersByTimeAsync(5000)
  expect(sockets).toHaveLength(1)
})
