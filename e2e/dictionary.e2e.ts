import { afterAll, beforeAll, expect, it } from 'vitest'
import { type Application, startApplication } from './application'
import { startVirtualDesktop, type VirtualDesktop } from './desktop'
import { dictate, openEditor, pageSays, readEditor, signIn } from './person'

let desktop: VirtualDesktop
let application: Application

beforeAll(async () => {
  desktop = await startVirtualDesktop()
  application = await startApplication(desktop)
  await signIn(application)
  await application.press('push button', 'Dictionary')
  await pageSays(application, 'No words yet.')
  await openEditor(desktop)
})
afterAll(() => desktop?.close())

const LETTER = 'Please send the report to my brother before Monday.'
const editorText = () => readEditor(application)

it('learns a word that was put right after it was dictated', async () => {
  await dictate(desktop, application, LETTER)
  await expect.poll(editorText).toBe(LETTER)
  // What the user does a moment later, in place of the last word.
  await new Promise((done) => setTimeout(done, 1200))
  await desktop.xdotool('key', 'ctrl+shift+Left')
  await desktop.xdotool('type', 'Mondayix.')
  await application.pressInWidget('Add')
  await pageSays(application, 'Mondayix')
  expect(
    application.requests.filter(({ method, path }) => method === 'POST' && path === '/user/dictionary'),
  ).toHaveLength(1)
  await dictate(desktop, application, LETTER)
  const corrected = LETTER.replace('Monday', 'Mondayix')
  await expect.poll(editorText).toBe(`${corrected} ${corrected}`)
})
