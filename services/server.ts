/*
 * Answers HTTP on the loopback address and joins the speech service and the backend to one server.
 * Each request is read whole, made into a Call and passed through the faults, which may answer in
 * the backend's place or drop the connection; the outcome is written back and logged. The backend
 * needs the real address, so it is created after the port is bound, and a request that comes
 * before it is ready waits for it. Closing ends with the database.
 */
import { createServer, type IncomingMessage, type Server, type ServerResponse } from 'node:http'
import type { AddressInfo } from 'node:net'
import Database from '../shared/sqlite'
import { createBackend } from './backend'
import { createFaults } from './http/faults'
import type { Call } from './http/routes'
import { createSpeechService } from './speech/service'
import { createSpeechKeys } from './transcription/speech-keys'
import type { StyledText } from './transcription/styling'

const MAX_BODY_BYTES = 64 * 1024 * 1024

interface ServicesOptions {
  /** 0 takes any free one, and so does one that another program has. */
  port: number
  /** The SQLite file that holds everything; ":memory:" forgets it at the end. */
  dataFile: string
  /** One record for each request, and for each mail that would have been sent. */
  log(entry: Record<string, unknown>): void
  /** The words themselves, which never reach the log: for whoever shows what the services do. */
  onStyled?(text: StyledText): void
  now?(): number
}

/** Everything the application reaches over the network, in one local program. */
export async function createServices({
  port,
  dataFile,
  log,
  onStyled = () => {},
  now = Date.now,
}: ServicesOptions) {
  const faults = createFaults()
  const db = new Database(dataFile)
  db.pragma('journal_mode = WAL')
  const server = createServer((request, response) => void serve(request, response))
  // Only a taken port leads to a second try, with port 0, where the system picks a free one; other
  // errors, such as a missing permission, reach the caller.
  await listen(server, port).catch((error) => {
    if (error.code !== 'EADDRINUSE') throw error
    return listen(server, 0)
  })
  const { port: ownPort } = server.address() as AddressInfo
  const url = `http://127.0.0.1:${ownPort}`
  const speechKeys = createSpeechKeys(now)
  const speech = createSpeechService({ server, acceptsKey: speechKeys.accepts, log })
  const backend = createBackend({ db, url, faults, speech, speechKeys, log, onStyled, now })

  async function serve(request: IncomingMessage, response: ServerResponse): Promise<void> {
    const started = performance.now()
    const { method = 'GET', headers } = request
    const { pathname: path, searchParams: query } = new URL(request.url ?? '/', url)
    const entry = { at: new Date(now()).toISOString(), method, path }
    try {
      const bytes = await readBody(request)
      const call: Call = { method, path, params: {}, query, headers, bytes, body: parse(bytes) }
      const answer = await faults.apply(method, path, async () => (await backend).answer(call))
      if (answer === 'drop') {
        log({ ...entry, dropped: true })
        request.socket.destroy()
        return
      }
      for (const [name, value] of Object.entries(answer.headers ?? {})) response.setHeader(name, value)
      if (answer.cookies?.length) response.setHeader('set-cookie', answer.cookies)
      response.writeHead(answer.status).end(method === 'HEAD' ? undefined : answer.body)
      log({ ...entry, status: answer.status, ms: Math.round(performance.now() - started) })
    } catch (error) {
      log({ ...entry, status: 500, error: error instanceof Error ? error.stack : String(error) })
      // An error after the head has gone out must not send a second one, since writeHead would
      // throw.
      if (!response.headersSent) response.writeHead(500, { 'content-type': 'application/json' })
      response.end(JSON.stringify({ message: 'Something went wrong.', statusCode: 500 }))
    }
  }

  await backend
  return {
    url,
    port: ownPort,
    faults,
    speech,
    async close(): Promise<void> {
      speech.close()
      // server.close waits for open connections, and a client's keep-alive connection could hold
      // it up, so they are cut first.
      server.closeAllConnections()
      await new Promise((resolve) => server.close(resolve))
      db.close()
    },
  }
}

export type Services = Awaited<ReturnType<typeof createServices>>

const listen = (server: Server, port: number): Promise<void> =>
  new Promise((resolve, reject) => {
    server.once('error', reject).listen(port, '127.0.0.1', resolve)
  })

async function readBody(request: IncomingMessage): Promise<Buffer> {
  const chunks: Buffer[] = []
  let size = 0
  for await (const chunk of request as AsyncIterable<Buffer>) {
    size += chunk.length
    // Checked before the chunk is kept, so no more than the limit piles up in memory. The error
    // ends in the catch of serve.
    if (size > MAX_BODY_BYTES) throw new Error('The request is too large.')
    chunks.push(chunk)
  }
  return Buffer.concat(chunks)
}

function parse(bytes: Buffer): Record<string, unknown> {
  // 0x7b is "{": an empty body, an upload or a JSON array gives {}, as broken JSON does below. The
  // raw bytes stay available in the Call.
  if (bytes[0] !== 0x7b) return {}
  try {
    return JSON.parse(bytes.toString())
  } catch {
    return {}
  }
}
