// One real take, told as it happens. Everything it prints was read back: from the editor, and from the services
// that heard and styled the words.

import { mkdirSync } from 'node:fs'
import { join } from 'node:path'
import type { Application } from '../e2e/application'
import { until, type VirtualDesktop } from '../e2e/desktop'

/** The key that stands for Fn on every keyboard of this desktop. */
const TALK_KEY = '151'

export interface DemonstrationOptions {
  sentence?: string
  mode?: 'pro' | 'basic'
}

export async function signIn(application: Application): Promise<void> {
  await application.press('check box', 'By signing in, you agree to our Terms of Service and Privacy Policy.')
  await application.press('push button', 'Continue with browser')
  await application.sees('Home')
}

/** Another program's text editor, in front and ready. */
export async function openEditor(desktop: VirtualDesktop): Promise<void> {
  desktop.start('zenity', ['--text-info', '--editable', '--title=Letter', '--width=560', '--height=320'])
  await until('the editor', async () => {
    const id = (await desktop.xdotool('search', '--onlyvisible', '--name', 'Letter')).trim()
    if (!id) return false
    await desktop.xdotool('windowactivate', '--sync', id)
    return true
  })
}

export async function demonstrate(
  desktop: VirtualDesktop,
  application: Application,
  {
    sentence = 'um please send the report to the whole team before friday',
    mode = 'pro',
  }: DemonstrationOptions,
): Promise<void> {
  const tell = (what: string, text: string) => console.log(`${what.padEnd(12)} ${text}`)
  await signIn(application)
  tell('signed in', 'as Ada, through the browser')
  if (mode === 'basic') await application.press('push button', 'Switch to Basic mode')
  await openEditor(desktop)

  await desktop.xdotool('keydown', TALK_KEY)
  await new Promise((next) => setTimeout(next, 500))
  tell('said', sentence)
  await desktop.say(sentence)
  await desktop.xdotool('keyup', TALK_KEY)
  const releasedAt = performance.now()

  let text = ''
  await until('text in the editor', async () => {
    text = await application.accessible('text', 'zenity')
    return text !== ''
  })
  const tookMs = performance.now() - releasedAt
  const take = application.takes.at(-1)
  tell('heard', take?.heard ?? '(nothing reached the services)')
  tell('styled', `${take?.styled ?? ''}  (${take?.style})`)
  tell('editor', text)
  tell('took', `${Math.round(tookMs)} ms from the release of the key to the text in the editor`)

  const folder = join(import.meta.dirname, '..', '.cache')
  mkdirSync(folder, { recursive: true })
  await desktop.screenshot(join(folder, 'demo.png'))
  tell('picture', '.cache/demo.png')
}
