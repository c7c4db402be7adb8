// One real take, told as it happens. Everything it prints was read back: from the editor, and from the services
// that heard and styled the words.

import { mkdirSync } from 'node:fs'
import { join } from 'node:path'
import { setTimeout as sleep } from 'node:timers/promises'
import type { Application } from '../e2e/application'
import { until, type VirtualDesktop } from '../e2e/desktop'
import { lendHand, openEditor, readEditor, signIn } from '../e2e/person'

interface DemonstrationOptions {
  sentence?: string
  mode?: 'pro' | 'basic'
}

export async function demonstrate(
  desktop: VirtualDesktop,
  application: Application,
  { sentence = 'do you want to come to dinner with us on friday', mode = 'pro' }: DemonstrationOptions,
): Promise<void> {
  const tell = (what: string, text: string) => console.log(`${what.padEnd(10)} ${text}`)
  const after = (from: number, to: number) => `${Math.round(to - from)} ms`

  await signIn(application)
  tell('signed in', 'as Ada, through the browser')
  if (mode === 'basic') await application.press('push button', 'Switch to Basic mode')
  await openEditor(desktop)
  let releasedAt = 0
  let writtenAt = 0
  const hand = await lendHand(desktop, ({ event, at }) => {
    if (event === 'up') releasedAt = at
    if (event === 'text') writtenAt ||= at
  })

  hand('down')
  await sleep(500)
  tell('said', sentence)
  await desktop.say(sentence)
  hand('up')

  await until('the words at the services', async () => application.takes.length > 0)
  const { heard, styled, style, at } = application.takes[0]!
  tell('heard', `${heard}  (${after(releasedAt, at)} after the release of the key)`)
  await until('the answer', async () => application.requests.some(({ path }) => path === '/transcription'))
  const answer = application.requests.find(({ path }) => path === '/transcription')
  tell('styled', `${styled}  (${style}, in ${answer?.ms} ms)`)
  await until('text in the editor', async () => writtenAt > 0)
  tell('editor', `${await readEditor(application)}  (${after(at, writtenAt)} later)`)
  tell('in all', `${after(releasedAt, writtenAt)} from the release of the key to the text in the editor`)

  const folder = join(import.meta.dirname, '..', '.cache')
  mkdirSync(folder, { recursive: true })
  await desktop.screenshot(join(folder, 'demo.png'))
  tell('picture', '.cache/demo.png')
}
