// What a call from the page to the core costs over the websocket that carries it.

import { WebSocket, WebSocketServer } from 'ws'
import { createPages } from '../main/ipc/pages'
import { createRequests } from '../main/ipc/requests'
import type { HistoryRecord } from '../main/ipc/schemas'
import type { BenchRow } from './row'

const CALLS = 3000
const WORDS = 'people say a few sentences at a time '.repeat(10)

const take: HistoryRecord = {
  uid: 'transcription-1',
  userId: 'local',
  sourceType: 'transcript',
  rawTranscript: WORDS,
  rawWordCount: 80,
  rawWPM: 120,
  processedWordCount: 80,
  processedWPM: 120,
  appName: 'Editor',
  packageId: 'org.editor',
  platform: 'linux',
  durationSeconds: 40,
  processedTexts: [{ toneName: 'Plain', processedText: WORDS, appLabel: 'Editor', createdAt: '2025-01-01' }],
  createdAt: '2025-01-01',
  synced: false,
}

/** Milliseconds for one call, after a first round that warms up both ends. */
async function perCall(call: () => Promise<unknown>): Promise<number> {
  for (let i = 0; i < CALLS; i++) await call()
  const start = performance.now()
  for (let i = 0; i < CALLS; i++) await call()
  return (performance.now() - start) / CALLS
}

export async function run(): Promise<BenchRow[]> {
  // Node has none of its own before version 22.
  Object.assign(globalThis, { WebSocket })
  const { createEndpoint } = await import('../bridge/endpoint')
  const requests = createRequests()
  const pages = await createPages(requests)
  const page = createEndpoint(pages.open().address)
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
