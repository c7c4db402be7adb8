import { afterAll, beforeAll, expect, it } from 'vitest'
import { type Application, startApplication } from './application'
import { startVirtualDesktop, until, type VirtualDesktop } from './desktop'
import { beginToTalk, dictate, openEditor, pageSays, readEditor, signIn, TALK_KEY } from './person'

const WIDGET = 'WembrixWidget'

let desktop: VirtualDesktop
let application: Application

beforeAll(async () => {
  desktop = await startVirtualDesktop()
  application = await startApplication(desktop)
  await signIn(application)
})
afterAll(() => desktop?.close())

const write = async (sentence: string) => (await dictate(desktop, application, sentence)).styled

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

async function openTalkTime(): Promise<void> {
  await application.inPage(`document.querySelector('[data-tour-sidebar] [aria-label$=" left"]').click()`)
  await pageSays(application, 'Top up talk time')
}

it('lets somebody dictate, polish and command in its card beside any page, and brings all other takes to the cursor', async () => {
  await application.press('push button', 'Know your Wembrix')
  await application.press('push button', 'Start Tour')
  await application.sees('Widget')
  // Whoever goes through the page by keyboard is still in front of it after its last button.
  await application.inPage(`[...document.querySelectorAll('main button')].at(-1).focus()`)
  await desktop.xdotool('key', 'Tab')
  await showsText(await write('We will meet on Friday.'))
  await polish()
  await pageSays(application, 'Now try a voice command')
  await openTalkTime()
  // A command that nobody hears leaves everything to be tried again.
  await beginToTalk(desktop, application)
  await pageSays(application, 'Listening for your voice command')
  await desktop.xdotool('keyup', TALK_KEY)
  await pageSays(application, 'Now try a voice command')
  const text = await write('Please translate to Hindi.')
  expect(text).toContain('shukravaar')
  await showsText(text)
  await application.sees('Go to Styles')

  await application.inPage(`window.dispatchEvent(new Event('wembrix:navigate-dictionary'))`)
  await until('the keyboard in a field of the page', () =>
    application.inPage(
      `(document.querySelector('main input')?.focus(), document.activeElement.matches('main input'))`,
    ),
  )
  const word = await write('Elephant.')
  await until('the word there', () =>
    application.inPage(`document.activeElement.value === ${JSON.stringify(word)}`),
  )

  await application.inPage('void conveyor.window.windowClose()')
  await openEditor(desktop)
  const letter = await write('The weather is very nice today.')
  await until('the text in the editor', async () => (await readEditor(application)) === letter)
  expect(await textInCard()).toBe(text)
})

it('counts the step about styles as done when a program has the new one', async () => {
  await application.launchAgain()
  await application.press('push button', 'Go to Styles')
  await application.press('push button', 'Create Style Name it, prompt it, apply it.')
  await application.sees('Style name')
  await desktop.xdotool('type', 'Pirate\tTalk like a friendly pirate')
  await until('the words in their field', () =>
    application.inPage(`document.activeElement.value?.endsWith('pirate')`),
  )
  await application.press('push button', 'Create')
  await until('the new style under the light', () =>
    application.inPage(`(() => {
      const button = document.querySelector('[data-tour-target=tour-assign-apps-button]')
      button?.click()
      return button !== null
    })()`),
  )
  await application.press('check box', 'Browser')
  await application.press('push button', 'Save')
  await application.press('push button', 'Go to Dictionary')
})

it('makes room for whoever wants to see their talk time, and goes on from its card', async () => {
  await openTalkTime()
  await application.inPage(`document.querySelector('[data-tour-card-anchor] button').click()`)
  await pageSays(application, 'Add words Wembrix should always recognize')
})

it('ends with a word about the mode in use', async () => {
  await application.press('push button', 'Skip')
  await pageSays(application, 'Pro is on')
  await application.press('push button', 'Finish tour')
  await application.press('push button', 'Start Using Wembrix')
})
