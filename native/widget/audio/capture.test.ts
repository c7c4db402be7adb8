import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import type { FromWidget } from '../../../main/desktop/widget/messages'
import { createCapture } from './capture'
import type { MicrophoneOptions } from './microphone'

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

function create() {
  const seen: string[] = []
  const opened: MicrophoneOptions[] = []
  const capture = createCapture({
    fd: 3,
    send(channel, ...[payload]) {
      const { requestId, code } = (payload ?? {}) as Partial<FromWidget['audio-capture-error']>
      seen.push([channel, requestId, code].filter(Boolean).join(' '))
    },
    openMicrophone(options) {
      const name = options.label ?? 'default'
      opened.push(options)
      seen.push(`open ${name}`)
      return { write: () => seen.push(`write ${name}`), close: () => seen.push(`close ${name}`) }
    },
  })
  return { ...capture, seen, opened }
}

const dead = { code: 'engine-failed', message: 'gone' } as const

test('a take begins with what was said as the key went down', () => {
  const { prepare, start, seen, opened } = create()
  prepare()
  opened[0]?.onSound()
  expect(seen).toEqual(['open default'])
  start('audio-1')
  vi.advanceTimersByTime(60_000)
  expect(seen).toEqual(['open default', 'write default', 'audio-capture-started audio-1'])
})

test('a tap leaves the microphone closed', () => {
  const { prepare, seen } = create()
  prepare()
  vi.advanceTimersByTime(1000)
  expect(seen).toEqual(['open default', 'close default'])
})

test('a busy core gets all that was said since the press, as long as the key is held', () => {
  const { prepare, hold, start, stop, seen, opened } = create()
  prepare()
  opened[0]?.onSound()
  vi.advanceTimersByTime(200)
  hold(true)
  vi.advanceTimersByTime(2500)
  start('audio-1')
  hold(false)
  vi.advanceTimersByTime(60_000)
  expect(seen.splice(0)).toEqual(['open default', 'write default', 'audio-capture-started audio-1'])
  stop()
  expect(seen).toEqual(['close default'])
})

test.each([
  ['a moment after a short press', 300, 800],
  ['with the key', 3000, 3000],
  ['at last while the key is held', 60_000, 5200],
])('the microphone that no core wants closes %s', (_, upAt, closedAt) => {
  const { prepare, hold, seen } = create()
  prepare()
  vi.advanceTimersByTime(200)
  hold(true)
  setTimeout(() => hold(false), upAt - 200)
  vi.advanceTimersByTime(closedAt - 201)
  expect(seen).toEqual(['open default'])
  vi.advanceTimersByTime(2)
  expect(seen).toEqual(['open default', 'close default'])
})

test('a second press begins anew, and so does one in the last moment of a take', () => {
  const { prepare, start, stop, seen } = create()
  prepare()
  vi.advanceTimersByTime(500)
  prepare()
  vi.advanceTimersByTime(500)
  start('audio-1')
  expect(seen.splice(0)).toEqual(['open default', 'close default', 'open default'])
  prepare()
  vi.advanceTimersByTime(100)
  stop()
  vi.advanceTimersByTime(100)
  start('audio-2')
  expect(seen.splice(0)).toEqual(['close default', 'open default'])
  vi.advanceTimersByTime(1000)
  stop()
  expect(seen).toEqual(['close default'])
})

test('another microphone, or another take, starts anew', () => {
  const { prepare, start, seen, opened } = create()
  prepare()
  start('audio-1', 'Headset')
  start('audio-2', 'Headset')
  opened[2]?.onSound()
  expect(seen).toEqual([
    ...['open default', 'close default'],
    ...['open Headset', 'close Headset'],
    ...['open Headset', 'write Headset', 'audio-capture-started audio-2'],
  ])
})

test('a microphone that fails is told according to when', () => {
  const { prepare, start, stop, seen, opened } = create()
  prepare()
  opened[0]?.onFailure(dead)
  start('audio-1')
  opened[1]?.onFailure(dead)
  start('audio-2')
  opened[2]?.onSound()
  opened[2]?.onFailure(dead)
  start('audio-3')
  opened[3]?.onSound()
  opened[3]?.onFailure({ code: 'no-input-device', message: 'gone' })
  stop()
  expect(seen.filter((line) => line.startsWith('audio'))).toEqual([
    'audio-capture-error audio-1 engine-failed',
    'audio-capture-started audio-2',
    'audio-capture-stopped',
    'audio-capture-started audio-3',
    'audio-capture-error audio-3 no-input-device',
  ])
})
