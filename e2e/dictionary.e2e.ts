import { afterAll, beforeAll, expect, it } from 'vitest'
import { type Application, startApplication } from './application'
import { startVirtualDesktop, until, type VirtualDesktop } from './desktop'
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

/** Says the letter until its last word comes out as meant: the recogniser may hear another one. */
async function writeUntilItEndsWith(word: string): Promise<void> {
  await until(
    `a text that ends with "${word}"`,
    async () => {
      const { styled } = await dictate(
        desktop,
        application,
        'please send the report to my brother before monday',
      )
      await until('the text in the editor', async () => (await readEditor(application)).endsWith(styled))
      return styled.endsWith(`${word}.`)
    },
    90_000,
  )
}

it('learns a word that was put right after it was dictated', async () => {
  await writeUntilItEndsWith('Monday')
  // What the user does a moment later, in place of the last word.
  await new Promise((done) => setTimeout(done, 1200))
  await desktop.xdotool('key', 'ctrl+shift+Left', 'ctrl+shift+Left')
  await desktop.xdotool('type', 'Mondayix')
  await application.pressInWidget('Add')
  await pageSays(application, 'Mondayix')
  expect(
    application.requests.filter(({ method, path }) => method === 'POST' && path === '/user/dictionary'),
  ).toHaveLength(1)
  await writeUntilItEndsWith('Mondayix')
})
