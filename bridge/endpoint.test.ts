import { once } from 'node:events'
import { connect as connectTo } from 'node:net'
import { afterEach, expect, test, vi } from 'vitest'
import { WebSocket } from 'ws'
import { createPages, type Pages } from '../main/ipc/pages'
import { createRequests } from '../main/ipc/requests'
import { type CoreFrame, decodeFrame, encodeFrame } from '../shared/frames'
import { createEndpoint } from './endpoint'

// Node has no WebSocket of its own before version 22. As in a page, each message is a task of its own.
class PageSocket extends WebSocket {
  constructor(address: string) {
    super(address, { allowSynchronousEvents: false })
  }
}
vi.stubGlobal('WebSocket', PageSocket)

let pages: Pages
afterEach(() => pages.close())

async function connect() {
  const requests = createRequests()
  pages = await createPages(requests)
  const link = pages.open()
  const onBroken = vi.fn()
  return { ...requests, link, onBroken, endpoint: createEndpoint(link.address, onBroken) }
}

test('values keep their form on both ways, and undeclared fields are dropped', async () => {
  const { handle, handleUnchecked, endpoint } = await connect()
  const values = { absent: undefined, none: null, far: Number.POSITIVE_INFINITY, not: Number.NaN }
  handleUnchecked('echo', (value) => value)
  expect(await endpoint.invoke('echo', { ...values, list: [undefined, 1] })).toEqual({
    ...values,
    list: [undefined, 1],
  })

  const set = vi.fn()
  handle('widget-tour-highlight-set', set)
  expect(await endpoint.invoke('widget-tour-highlight-set', { active: true, extra: 1 })).toBeUndefined()
  expect(set).toHaveBeenCalledExactlyOnceWith({ active: true })

  const samples = Int16Array.from({ length: 2_000_001 }, (_, index) => index)
  handle('dictation:get-captured-audio', () => ({ audio: samples }))
  const { audio } = (await endpoint.invoke('dictation:get-captured-audio')) as { audio: Int16Array }
  expect(audio).toBeInstanceOf(Int16Array)
  expect(
    Buffer.compare(
      new Uint8Array(audio.buffer, audio.byteOffset, audio.byteLength),
      new Uint8Array(samples.buffer),
    ),
  ).toBe(0)
})

test('what is nested too deeply is refused, and the next request is answered', async () => {
  const { handleUnchecked } = await connect()
  handleUnchecked('echo', (value) => value)
  const page = new WebSocket(pages.open().address)
  await once(page, 'open')
  const nested = Buffer.concat([Buffer.alloc(200_000, 0x81), Buffer.from([1])])
  page.send(Buffer.concat([encodeFrame([300, 'echo', []]).subarray(0, -1), nested]))
  page.send(encodeFrame([301, 'echo', ['words']]))
  const answers: CoreFrame[] = []
  page.on('message', (frame) => answers.push(decodeFrame<CoreFrame>(frame as Buffer)))
  await expect
    .poll(() => answers)
    .toEqual([
      [300, expect.stringContaining("can't be read"), undefined],
      [301, null, 'words'],
    ])
})

test('a failure names its channel and ends with what the core raised', async () => {
  const { handle, endpoint } = await connect()
  const minimize = vi.fn()
  handle('window-minimize', minimize)
  handle('auth-fetch', async () => {
    throw new TypeError('fetch failed')
  })
  handle('update-check', (() => true) as never)

  await expect(endpoint.invoke('auth-fetch', 'x')).rejects.toThrow(/auth-fetch.*TypeError: fetch failed$/)
  await expect(endpoint.invoke('window-minimize', 1)).rejects.toThrow(/window-minimize/)
  expect(minimize).not.toHaveBeenCalled()
  await expect(endpoint.invoke('update-check')).rejects.toThrow(/update-check/)
  await expect(endpoint.invoke('opik-track-transcript', {})).rejects.toThrow(/opik-track-transcript/)
  expect(() => handle('window-minimize', minimize)).toThrow(/handler already/)
})

test('answers and notifications arrive in the order in which they were sent', async () => {
  const { handle, link, endpoint } = await connect()
  const heard: string[] = []
  endpoint.on('history-changed', () => heard.push('notified'))
  link.send('history-changed')
  handle('history-changed', () => {
    setImmediate(() => link.send('history-changed'))
  })
  await endpoint.invoke('history-changed').then(() => heard.push('answered'))
  await expect.poll(() => heard).toEqual(['notified', 'answered', 'notified'])
})

test('what a page posts reaches the listeners of the moment', async () => {
  const { handleUnchecked, endpoint } = await connect()
  handleUnchecked('ping', () => {})
  const hear = vi.fn()
  const stop = pages.onMessage('widget-bridge:state-report', hear)
  endpoint.post('widget-bridge:state-report', { channel: 'a' })
  await endpoint.invoke('ping')
  stop()
  endpoint.post('widget-bridge:state-report', { channel: 'b' })
  await endpoint.invoke('ping')
  expect(hear.mock.calls).toEqual([[{ channel: 'a' }]])
})

test('an address opens one line, and none once its page has gone', async () => {
  const { handleUnchecked, link, endpoint } = await connect()
  handleUnchecked('ping', () => 'pong')
  await endpoint.invoke('ping')
  await once(new PageSocket(link.address), 'error')

  const closed = pages.open()
  closed.close()
  await once(new PageSocket(closed.address), 'error')
})

test('a crowd that says nothing keeps no page out', async () => {
  const requests = createRequests()
  requests.handleUnchecked('ping', () => 'pong')
  pages = await createPages(requests)
  const { address } = pages.open()
  const port = Number(new URL(address).port)
  const crowd = Array.from({ length: 1100 }, () => connectTo(port, '127.0.0.1').on('error', () => {}))
  await Promise.all(crowd.map((stranger) => once(stranger, 'connect')))
  expect(await createEndpoint(address, () => {}).invoke('ping')).toBe('pong')
  for (const stranger of crowd) stranger.destroy()
})

test('a page that is on its way out is heard, and told nothing more', async () => {
  const { handleUnchecked, link, endpoint } = await connect()
  const hear = vi.fn()
  endpoint.on('history-changed', hear)
  handleUnchecked('ping', () => 'pong')
  await endpoint.invoke('ping')
  link.close()
  link.send('history-changed')
  expect(await endpoint.invoke('ping')).toBe('pong')
  expect(hear).not.toHaveBeenCalled()
})

test('what a page asks with its last breath is done before the end, but nothing is read for it any more', async () => {
  const requests = createRequests()
  pages = await createPages(requests)
  const page = new PageSocket(pages.open().address)
  await once(page, 'open')
  const kept = vi.fn()
  requests.handleUnchecked('keep', async () => {
    await new Promise((later) => setTimeout(later, 20))
    kept()
  })
  requests.handleUnchecked('auth-fetch', () => new Promise(() => {}))
  page.send(encodeFrame([1, 'keep', []]))
  page.send(encodeFrame([2, 'auth-fetch', ['https://example.com']]))
  page.close()
  await pages.whenHeardOut()
  expect(kept).toHaveBeenCalledOnce()
})

test('a line that breaks ends what was asked, and says so', async () => {
  const { handleUnchecked, onBroken, endpoint } = await connect()
  handleUnchecked('wait', () => new Promise(() => {}))
  handleUnchecked('ping', () => 'pong')
  const waiting = endpoint.invoke('wait')
  await endpoint.invoke('ping')
  pages.close()
  await expect(waiting).rejects.toThrow('closed')
  await expect(endpoint.invoke('ping')).rejects.toThrow('closed')
  expect(onBroken).toHaveBeenCalledOnce()
})
