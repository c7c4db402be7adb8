// What a call from the page to the core costs over the websocket that carries it.

import { WebSocket, WebSocketServer } from 'ws'
import { createPages } from '../main/ipc/pages'
import { createRequests } from '../main/ipc/requests'
import { dictatedTake } from './dictated-take'
import type { BenchRow } from './row'

const CALLS = 3000

const take = dictatedTake('transcription-1', '2025-01-01')

/** Milliseconds for one call, after a first round that warms up both ends. */
async function perCall(call: () => Promise<unknown>): Promise<number> {
  for (let i = 0; i < CALLS; i++) await call()
  const start = performance.now()
  for (let i = 0; i < CALLS; i++) await call()
  return (performance.now() - start) / CALLS
}

export async function run(): Promise<BenchRow[]> {
  // Node has no WebSocket of its own before version 22.
  Object.assign(globalThis, { WebSocket })
  const { createEndpoint } = await import('../bridge/endpoint')
  const requests = createRequests()
  const pages = await createPages(requests)
  const page = createEndpoint(pages.open().address, () => {})
  requests.handle('db-history-get', () => take)

  const echo = new WebSocketServer({ port: 0, host: '127.0.0.1', perMessageDeflate: false })
  echo.on('connection', (socket) => socket.on('message', (data) => socket.send(data)))
  await new Promise((listening) => echo.once('listening', listening))
  const plain = new WebSocket(`ws://127.0.0.1:${(echo.address() as { port: number }).port}`)
  await new Promise((open) => plain.once('open', open))
  const send = (data: string) =>
    new Promise((answered) => {
      plain.once('message', answered)
      plain.send(data)
    })

  const text = JSON.stringify(take)
  const bareCall = await perCall(() => send(text))
  const call = await perCall(() => page.invoke('db-history-get', take.uid))
  plain.terminate()
  echo.close()
  pages.close()

  return [
    {
      name: 'checked call from the page, against a websocket echo',
      value: `${call.toFixed(3)} ms`,
      bare: `${bareCall.toFixed(3)} ms`,
      ratio: call / bareCall,
      aim: 1.5,
    },
  ]
}
