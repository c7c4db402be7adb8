import { setTimeout as sleep } from 'node:timers/promises'
import { afterAll, beforeAll, expect, it } from 'vitest'
import { type Application, startApplication } from './application'
import { startVirtualDesktop, until, type VirtualDesktop } from './desktop'
import { openEditor, pageSays, readEditor, signIn, TALK_KEY } from './person'

const WIDGET = 'WembrixWidget'

let desktop: VirtualDesktop
let application: Application

beforeAll(async () => {
  desktop = await startVirtualDesktop()
  application = await startApplication(desktop)
  await signIn(application)
})
afterAll(() => desktop?.close())

/** What was made of the sentence. */
async function dictate(sentence: string): Promise<string> {
  const takes = application.takes.length
  await desktop.xdotool('keydown', TALK_KEY)
  await sleep(500)
  await desktop.say(sentence)
  await desktop.xdotool('keyup', TALK_KEY)
  await until('the text', async () => application.takes.length > takes)
  return application.takes[takes]!.styled
}

const textInCard = () =>
  application.inPage<string | undefined>(`document.querySelector('[aria-label="Your text"]')?.value`)
const showsText = (text: string) => until(`"${text}" in the card`, async () => (await textInCard()) === text)

/** The bubble beside the text, which opens under the mouse. */
async function polish(): Promise<void> {
  await until('the bubble under the mouse', async () => {
    const windows = await desktop.xdotool('search', '--onlyvisible', '--class', WIDGET)
    await desktop.xdotool('mousemove', '--window', windows.trim().split('\n').at(-1)!, '12', '12')
    return (await application.accessible('press', WIDGET, 'push button', 'Polish · Neutral')) === 'pressed'
  })
}

it('lets somebody dictate, polish and command in its card, and brings all other takes to the cursor', async () => {
  await application.press('push button', 'Know your Wembrix')
  await application.press('push button', 'Start Tour')
  await application.sees('Widget')
  await showsText(await dictate('can we still meet on thursday afternoon'))
  await polish()
  await pageSays(application, 'Now try a voice command')
  const text = await dictate('translate to hindi')
  expect(text).toContain('guruvaar')
  await showsText(text)
  await application.sees('Go to Styles')

  await application.inPage('void conveyor.window.windowClose()')
  await openEditor(desktop)
  const letter = await dictate('the weather is very nice today')
  await until('the text in the editor', async () => (await readEditor(application)) === letter)
  expect(await textInCard()).toBe(text)
})
