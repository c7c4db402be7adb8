import { setTimeout as sleep } from 'node:timers/promises'
import { afterAll, beforeAll, expect, it } from 'vitest'
import { type Application, startApplication } from './application'
import { startVirtualDesktop, until, type VirtualDesktop } from './desktop'
import { openEditor, readEditor, signIn, TALK_KEY } from './person'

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

it('brings the takes of the tour into its card, and all others to where the cursor is', async () => {
  await application.press('push button', 'Know your Wembrix')
  await application.press('push button', 'Start Tour')
  await application.sees('Widget')
  const text = await dictate('can we still meet on thursday afternoon')
  await until('the text in the card', async () =>
    application.inPage(
      `document.querySelector('[aria-label="Your text"]')?.value === ${JSON.stringify(text)}`,
    ),
  )

  await application.inPage('void conveyor.window.windowClose()')
  await openEditor(desktop)
  const letter = await dictate('the weather is very nice today')
  await until('the text in the editor', async () => (await readEditor(application)) === letter)
  expect(await application.inPage(`document.querySelector('[aria-label="Your text"]').value`)).toBe(text)
})
