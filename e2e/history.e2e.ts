import { readdirSync } from 'node:fs'
import { join } from 'node:path'
import { afterAll, beforeAll, expect, it } from 'vitest'
import { createServices, type Services } from '../services'
import { type Application, startApplication } from './application'
import { startVirtualDesktop, until, type VirtualDesktop } from './desktop'
import { openEditor, pageSays, signIn, TALK_KEY } from './person'

let desktop: VirtualDesktop
let services: Services
let application: Application
const requests: Record<string, unknown>[] = []

const startServices = (port: number) =>
  createServices({
    port,
    dataFile: join(desktop.folder, 'services.sqlite'),
    log: (entry) => requests.push(entry),
  })
const countRecordings = () =>
  readdirSync(join(application.userData, 'rescue-recordings')).filter((name) => name !== 'key.bin').length

beforeAll(async () => {
  desktop = await startVirtualDesktop()
  services = await startServices(0)
  application = await startApplication(desktop, { services })
  await signIn(application)
})
afterAll(async () => {
  await application?.stop()
  await services?.close()
  await desktop?.close()
})

const LETTER = 'Please send the report to my brother before Monday.'

it('gives back what was said while the network was cut, after a restart', async () => {
  await application.press('push button', 'History')
  await openEditor(desktop)
  await desktop.xdotool('keydown', TALK_KEY)
  await until('the speech service', async () => requests.some(({ speech }) => speech === 'start'))
  const { port } = services
  await desktop.say(LETTER)
  await services.close()
  await desktop.xdotool('keyup', TALK_KEY)
  await pageSays(application, 'Transcription was interrupted')
  expect(countRecordings()).toBe(1)

  await application.stop()
  services = await startServices(port)
  application.restart()
  await application.press('push button', 'History')
  await pageSays(application, 'Transcription was interrupted')
  await application.press('push button', 'Retry')
  await pageSays(application, 'Recovered from your saved audio')
  await pageSays(application, LETTER)
  await until('no recording', async () => countRecordings() === 0)
})

it('stays where somebody scrolls to, while entries that were left give back their buttons', async () => {
  const slips = await application.inPage<number[]>(`new Promise((done) => {
    const entries = document.getElementsByTagName('article')
    const area = entries[0].closest('.overflow-y-auto')
    const slips = []
    let frames = 0
    requestAnimationFrame(function scroll() {
      const entry = [...entries].find((one) => one.getBoundingClientRect().top > 300)
      const before = entry.getBoundingClientRect().top + area.scrollTop
      area.scrollTop += 60
      requestAnimationFrame(() => {
        slips.push(Math.abs(entry.getBoundingClientRect().top + area.scrollTop - before))
        if (++frames < 80) scroll()
        else done(slips)
      })
    })
  })`)
  expect(Math.max(...slips)).toBeLessThan(2)
  await application.inPage(`document.querySelector('[data-entry]').scrollIntoView()`)
})

it('deletes a take for good, or says that it could not', async () => {
  const uids = () =>
    application.inPage<string[]>(
      `[...document.querySelectorAll('[data-entry]')].map((one) => one.dataset.entry)`,
    )
  const deleteFirst = async () => {
    await application.press('push button', 'Delete')
    await application.press('push button', 'Delete')
  }
  const [first = '', second] = await uids()
  // It is asked for twice, since an error does not say whether the take is gone.
  services.faults.add({ method: 'DELETE', path: '/transcription/history/*', status: 500, times: 2 })
  await deleteFirst()
  await pageSays(application, "Couldn't delete that.")
  expect(await uids()).toContain(first)

  services.faults.add({ method: 'DELETE', path: '/transcription/history/*', times: 1, delayMs: 1000 })
  await deleteFirst()
  await pageSays(application, 'Deleting…')
  await until('the entry to go', async () => (await uids())[0] === second)
  await application.stop()
  application.restart()
  await application.press('push button', 'History')
  await until('the history', async () => (await uids()).length > 0)
  expect(await uids()).not.toContain(first)
})

it('writes an old take in another style for good, and says when that needs a connection', async () => {
  const newest = () => application.inPage<string>(`document.querySelector('[aria-label^=Style]').ariaLabel`)
  const restyle = async (style: string) => {
    await application.press('combo box', await newest())
    await application.press('radio menu item', style)
  }
  await restyle('Bullet list')
  await pageSays(application, 'Rewritten in Bullet list')
  await until('the new text', async () => (await newest()) === 'Style: Bullet list')
  await services.close()
  await restyle('Confident')
  await pageSays(application, 'No Internet')
})
