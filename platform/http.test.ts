import { once } from 'node:events'
import { createServer, type Server } from 'node:http'
import { type AddressInfo, createServer as createSilentServer } from 'node:net'
import { text } from 'node:stream/consumers'
import { brotliCompressSync, gzipSync } from 'node:zlib'
import { afterEach, beforeEach, expect, it, onTestFinished, vi } from 'vitest'
import { httpFetch, httpOpen } from './http'

let server: Server
let url: string

beforeEach(async () => {
  server = createServer(async (request, response) => {
    if (request.url === '/gzip') {
      response.writeHead(200, { 'content-encoding': 'gzip' }).end(gzipSync('Grüße'))
    } else if (request.url === '/brotli') {
      response.writeHead(200, { 'content-encoding': 'br' }).end(brotliCompressSync('Grüße'))
    } else if (request.url === '/moved') {
      response.writeHead(302, { location: '/' }).end('elsewhere')
    } else if (request.url === '/broken') {
      response.writeHead(200, { 'content-length': 100 }).write('half', () => response.destroy())
    } else if (request.url === '/slow') {
      response.write('half')
    } else {
      response.end(`${request.method} ${await text(request)}`)
    }
  })
  await new Promise<void>((done) => server.listen(0, '127.0.0.1', done))
  url = `http://127.0.0.1:${(server.address() as AddressInfo).port}`
})
afterEach(() => {
  server.close()
  server.closeAllConnections()
})

it.each([
  ['/gzip', {}, 200, 'Grüße'],
  ['/brotli', {}, 200, 'Grüße'],
  ['/gzip', { method: 'HEAD' }, 200, ''],
  ['/moved', {}, 302, 'elsewhere'],
  ['/', { method: 'DELETE', body: 'Grüße' }, 200, 'DELETE Grüße'],
])('reads %s asked with %j', async (path, init, status, body) => {
  expect(await httpFetch(url + path, init)).toMatchObject({ status, ok: status === 200, body })
})

it('takes no part of a reply for the whole', async () => {
  await expect(httpFetch(`${url}/broken`)).rejects.toThrow('fetch failed')
  await expect(httpFetch(`${url}/slow`, { signal: AbortSignal.timeout(100) })).rejects.toThrow('fetch failed')
  await expect(text(await httpOpen(`${url}/broken`))).rejects.toThrow()
})

it('has the connection of a HEAD ready for the next request', async () => {
  let connections = 0
  server.on('connection', () => connections++)
  await httpFetch(`${url}/gzip`, { method: 'HEAD' })
  expect(await httpFetch(url, { method: 'POST', body: 'words' })).toMatchObject({ body: 'POST words' })
  expect(connections).toBe(1)
})

it('asks again when a resting connection is closed under a request, but changes nothing twice', async () => {
  const used = new Set<unknown>()
  const asked: string[] = []
  server.removeAllListeners('request')
  server.on('request', (request, response) => {
    asked.push(request.method!)
    if (used.has(request.socket)) return request.socket.destroy()
    used.add(request.socket)
    response.end('answer')
  })
  await httpFetch(url)
  expect(await httpFetch(url)).toMatchObject({ body: 'answer' })
  await expect(httpFetch(url, { method: 'POST', body: 'words' })).rejects.toThrow('fetch failed')
  expect(asked).toEqual(['GET', 'GET', 'GET', 'POST'])
})

it('soon gives up a secure connection that nobody answers', async () => {
  const silent = createSilentServer().listen(0, '127.0.0.1')
  await once(silent, 'listening')
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  onTestFinished(() => void vi.useRealTimers())
  const reply = httpFetch(`https://127.0.0.1:${(silent.address() as AddressInfo).port}`)
  const [socket] = await once(silent, 'connection')
  await once(socket, 'data')
  vi.advanceTimersByTime(10_000)
  await expect(reply).rejects.toThrow('fetch failed')
  silent.close()
})

it('follows a redirect to something large', async () => {
  expect(await text(await httpOpen(`${url}/moved`))).toBe('GET ')
})
