import { expect, test, vi } from 'vitest'
import { ipcSchemas } from '../main/ipc/registry'
import { SERVED_CHANNELS } from '../main/ipc/served.fixture'
import { createConveyor } from './conveyor'
import type { Endpoint } from './endpoint'
import { encodeAudioBase64 } from './groups/local-transcription'
import { installRelays } from './relays'

function fakeEndpoint() {
  const listeners = new Map<string, Set<(...values: unknown[]) => void>>()
  const endpoint = {
    invoke: vi.fn(async (_channel: string, ..._args: unknown[]): Promise<unknown> => null),
    post: vi.fn(),
    on: (channel, listener) =>
      void listeners.set(channel, (listeners.get(channel) ?? new Set()).add(listener)),
    off: (channel, listener) => void listeners.get(channel)?.delete(listener),
  } satisfies Endpoint
  const notify = (channel: string, ...values: unknown[]) => {
    for (const listener of listeners.get(channel) ?? []) listener(...values)
  }
  return { endpoint, notify }
}

test('each channel that the core serves has one method, which sends what the channel takes', async () => {
  const { endpoint } = fakeEndpoint()
  const conveyor = createConveyor(endpoint)
  for (const group of Object.values(conveyor)) {
    for (const [name, method] of Object.entries(group)) {
      if (!name.startsWith('on')) await (method as (...args: unknown[]) => unknown)('a', 'b', 'c', 'd')
    }
  }

  const called = endpoint.invoke.mock.calls.map(([channel]) => channel)
  expect(called.toSorted()).toEqual(SERVED_CHANNELS)
  for (const [channel, ...args] of endpoint.invoke.mock.calls) {
    const { items } = ipcSchemas[channel as keyof typeof ipcSchemas].args.def
    expect(args, channel).toHaveLength(items.length)
  }
})

test('a method that is called alone, with less than it takes, sends absent values', async () => {
  const { endpoint } = fakeEndpoint()
  const { start } = createConveyor(endpoint).dictation
  await start()
  expect(endpoint.invoke).toHaveBeenCalledExactlyOnceWith('dictation:start', undefined)
})

test('each subscription of one callback hears once and ends by itself', () => {
  const { endpoint, notify } = fakeEndpoint()
  const { onState } = createConveyor(endpoint).dictation
  const callback = vi.fn()
  const end = onState(callback)
  onState(callback)

  notify('dictation:state', { status: 'idle' }, 'more')
  expect(callback.mock.calls).toEqual([[{ status: 'idle' }], [{ status: 'idle' }]])

  end()
  end()
  notify('dictation:state', {})
  expect(callback).toHaveBeenCalledTimes(3)
})

test('samples are sent as the bytes that they cover', async () => {
  const samples = new Float32Array([9, 0.5, -1, 9]).subarray(1, 3)
  const text = Buffer.from(new Uint8Array(new Float32Array([0.5, -1]).buffer)).toString('base64')
  expect(encodeAudioBase64(samples)).toBe(text)
  expect(encodeAudioBase64(new Float32Array(0))).toBe('')

  const { endpoint } = fakeEndpoint()
  await createConveyor(endpoint).localTranscription.transcribe(samples)
  expect(endpoint.invoke).toHaveBeenCalledWith('local-stt:transcribe', { audioBase64: text, language: null })
})

test('relayed notifications become events of the window', () => {
  const { endpoint, notify } = fakeEndpoint()
  const target = new EventTarget()
  installRelays(endpoint, target)
  const heard: unknown[] = []
  for (const name of ['wembrix:app-db-history-changed', 'local-transcription:mode-changed']) {
    target.addEventListener(name, (event) => heard.push([name, (event as CustomEvent).detail]))
  }

  notify('history-changed')
  notify('local-stt:mode-changed', { mode: 'soniox' })
  expect(heard).toEqual([
    ['wembrix:app-db-history-changed', null],
    ['local-transcription:mode-changed', { mode: 'soniox' }],
  ])
})
