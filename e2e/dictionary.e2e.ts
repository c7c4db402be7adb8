import { afterAll, beforeAll, expect, it } from 'vitest'
import { type Application, startApplication } from './application'
import { startVirtualDesktop, until, type VirtualDesktop } from './desktop'
import { openEditor, pageSays, readEditor, signIn, TALK_KEY } from './person'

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

async function dictate(sentence: string): Promise<string> {
  const takes = application.takes.length
  await desktop.xdotool('keydown', TALK_KEY)
  await until('the speech service', async () => application.requests.some(({ speech }) => speech === 'start'))
  await desktop.say(sentence)
  await desktop.xdotool('keyup', TALK_KEY)
  await until('the text', async () => {
    const styled = application.takes[takes]?.styled
    return styled !== undefined && (await readEditor(application)).endsWith(styled)
  })
  return application.takes[takes]!.styled
}

it('learns a word that was put right after it was dictated', async () => {
  const text = await dictate('please send the report to my brother before monday')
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
  expect(await dictate('see you on monday')).toContain(`${last}ix`)
})
