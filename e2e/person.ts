// What the person in front of the desktop does.

import { join } from 'node:path'
import type { Readable } from 'node:stream'
import { setTimeout as sleep } from 'node:timers/promises'
import { readMessages } from '../shared/lines'
import type { Application } from './application'
import { until, type VirtualDesktop } from './desktop'

/** The code of the key that stands for Fn. */
export const TALK_KEY = '151'

export async function agreeAndContinue(application: Application): Promise<void> {
  await application.press('check box', 'By signing in, you agree to our Terms of Service and Privacy Policy.')
  await application.press('push button', 'Continue with browser')
}

export async function signIn(application: Application): Promise<void> {
  await agreeAndContinue(application)
  await application.sees('Home')
}

/** Waits until the text stands anywhere on the page, in sight or not. */
export const pageSays = (application: Application, text: string): Promise<void> =>
  until(`"${text}" on the page`, () =>
    application.inPage(`document.body.innerText.includes(${JSON.stringify(text)})`),
  )

/** Another program's text editor, in front and ready. */
export async function openEditor(desktop: VirtualDesktop): Promise<void> {
  desktop.start('zenity', ['--text-info', '--editable', '--title=Letter', '--width=560', '--height=320'])
  await bringEditorForward(desktop)
}

export async function bringEditorForward(desktop: VirtualDesktop): Promise<void> {
  await until('the editor', async () => {
    const [id] = (await desktop.xdotool('search', '--onlyvisible', '--name', '^Letter$')).split('\n')
    if (!id) return false
    await desktop.xdotool('windowactivate', '--sync', id)
    return true
  })
}

export const readEditor = (application: Application): Promise<string> =>
  application.accessible('text', 'zenity')

/**
 * The local speech service loads its model for each take. The application waits 3 s for the text, which is too short where
 * three desktops share the processor and somebody says but a word.
 */
const MODEL_MS = 1500

/** Presses the talk key, and resolves once the speech service hears the microphone. */
export async function beginToTalk(desktop: VirtualDesktop, application: Application): Promise<void> {
  const takesBegun = () => application.requests.filter(({ speech }) => speech === 'start').length
  const before = takesBegun()
  await desktop.xdotool('keydown', TALK_KEY)
  await until('the speech service', async () => takesBegun() > before)
  await sleep(MODEL_MS)
}

export async function talk(
  desktop: VirtualDesktop,
  application: Application,
  sentence: string,
): Promise<void> {
  await beginToTalk(desktop, application)
  await desktop.say(sentence)
  await desktop.xdotool('keyup', TALK_KEY)
}

/** Resolves with what was made of the sentence, which is written here as it must be understood. */
export async function dictate(desktop: VirtualDesktop, application: Application, sentence: string) {
  const takes = application.takes.length
  await talk(desktop, application, sentence)
  await until('the text', async () => application.takes.length > takes)
  const take = application.takes[takes]!
  const understood = take.command || take.heard
  if (understood !== sentence) throw new Error(`"${sentence}" was understood as "${understood}"`)
  return take
}

interface HandEvent {
  event: 'ready' | 'down' | 'up' | 'type' | 'text'
  /** Milliseconds of the system's monotonic clock, as `process.hrtime` tells them. */
  at: number
}

/** A hand on the talk key, with an eye on the editor: both tell at which moment something happened. */
export async function lendHand(desktop: VirtualDesktop, see: (event: HandEvent) => void) {
  let isReady = false
  const hand = desktop.start('gjs', ['-m', join(import.meta.dirname, 'programs/hand.js')])
  readMessages<HandEvent>(hand.stdout as Readable, (event) => {
    isReady ||= event.event === 'ready'
    see(event)
  })
  await until('a hand on the keyboard', async () => isReady)
  return (command: 'down' | 'up' | 'type' | 'clear') => void hand.stdin?.write(`${command}\n`)
}
