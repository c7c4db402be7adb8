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

/** Resolves once the text stands in the editor. */
async function write(sentence: string): Promise<string> {
  const { styled } = await dictate(desktop, application, sentence)
  await until('the text in the editor', async () => (await readEditor(application)).endsWith(styled))
  return styled
}

it('learns a word that was put right after it was dictated', async () => {
  const text = await write('please send the report to my brother before monday')
  const last = text.replace(/\W+$/, '').split(' ').at(-1)!
  // What the user does a moment later, in place of the last word.
  await new Promise((done) => setTimeout(done, 1200))
  await desktop.xdotool('key', 'ctrl+shift+Left', 'ctrl+shift+Left')
  await desktop.xdotool('type', `${last}ix`)

  const press = async () =>
    (await application.accessible('press', 'WembrixWidget', 'push button', 'Add')) === 'pressed'
  await until('the card', press)
  await pageSays(application, `${last}ix`)
  expect(
    application.requests.filter(({ method, path }) => method === 'POST' && path === '/user/dictionary'),
  ).toHaveLength(1)
  expect(await write('see you on monday')).toContain(`${last}ix`)
})
