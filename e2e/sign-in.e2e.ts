import { createServer, type Server } from 'node:http'
import type { AddressInfo } from 'node:net'
import { join } from 'node:path'
import { afterAll, beforeAll, expect, it } from 'vitest'
import { createServices, type Services } from '../services'
import { type Application, startApplication } from './application'
import { startVirtualDesktop, type VirtualDesktop } from './desktop'
import { savingTake } from './page'
import { signIn } from './person'

let desktop: VirtualDesktop
let services: Services
let application: Application
let stranger: Server
let strangerUrl: string
let heardByStranger = 0
const requests: Record<string, unknown>[] = []

const startServices = (port: number) =>
  createServices({
    port,
    dataFile: join(desktop.folder, 'services.sqlite'),
    log: (entry) => requests.push(entry),
  })
const countRequests = (wanted: string) => requests.filter(({ path }) => path === wanted).length
const userId = () => application.inPage<string | null>('getUser().then((user) => user?.id ?? null)')
const fetchInPage = (url: string) =>
  application.inPage<string>(
    `conveyor.auth.authFetch(${JSON.stringify(url)}).then(JSON.stringify, (error) => error.message)`,
  )

beforeAll(async () => {
  desktop = await startVirtualDesktop()
  services = await startServices(0)
  application = await startApplication(desktop, { services })
  stranger = createServer((_, response) => response.end()).on('connection', () => heardByStranger++)
  await new Promise<void>((listening) => stranger.listen(0, '127.0.0.1', listening))
  strangerUrl = `http://127.0.0.1:${(stranger.address() as AddressInfo).port}`
})
afterAll(async () => {
  stranger.close()
  await application.stop()
  await services.close()
  await desktop.close()
})

it('leaves the sign-in screen by itself when the browser is done, and takes no link twice', async () => {
  await signIn(application)
  const [page, link = '', ...more] = application.openedPages()
  expect(page).toContain('/sign-in?client_id=wembrix-voice')
  expect(more).toEqual([])

  const ada = await userId()
  const invented = Buffer.from('{"identifier":"a","state":"b"}').toString('base64url')
  for (const again of [link, link.replace(/token=.*/, `token=${invented}`)])
    await application.launchAgain(again)
  expect(await userId()).toBe(ada)
  expect(countRequests('/api/auth/electron/token')).toBe(1)
})

it('shows the page neither the session nor another address', async () => {
  const session = await fetchInPage(`${services.url}/api/auth/get-session`)
  expect(session).toContain('ada@example.com')
  expect(session).not.toMatch(/"token|cookie/)

  const blocked = `Blocked auth-fetch origin: ${strangerUrl}`
  expect(await fetchInPage(strangerUrl)).toContain(blocked)
  services.faults.add({ path: '/subscription', redirect: strangerUrl, times: 1 })
  expect(await fetchInPage(`${services.url}/subscription`)).toContain(blocked)
  expect(heardByStranger).toBe(0)
})

it('loads once what is called outdated many times', async () => {
  const before = countRequests('/usage/')
  await application.inPage(
    `Promise.all(Array.from({ length: 20 }, () => conveyor.app.broadcastQueryInvalidation([['user', 'usage']])))`,
  )
  await expect.poll(() => countRequests('/usage/')).toBeGreaterThan(before)
  await application.inPage('new Promise((later) => setTimeout(later, 500))')
  expect(countRequests('/usage/') - before).toBeLessThanOrEqual(2)
})

it('waits for a backend that is away, and goes on when it is back', async () => {
  const { port } = services
  await application.stop()
  await services.close()
  application.restart()
  await application.sees('Loading')
  services = await startServices(port)
  await application.sees('Home')
})

it('stays signed in when one request is refused, and keeps every word when the session ends', async () => {
  await application.inPage(savingTake("'take'", 'hello'))
  services.faults.add({ path: '/subscription', status: 401 })
  const checks = countRequests('/api/auth/get-session')
  await fetchInPage(`${services.url}/subscription`)
  await expect.poll(() => countRequests('/api/auth/get-session')).toBeGreaterThan(checks)
  await application.sees('Home')

  services.faults.add({ path: '/api/auth/get-session', status: 401 })
  await fetchInPage(`${services.url}/subscription`)
  await application.sees('Continue with browser')
  expect(await application.inPage(`conveyor.db.getHistory('take')`)).toMatchObject({ rawTranscript: 'hello' })
})
