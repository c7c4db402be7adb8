// How alive the first lessons feel: the time from the press of the key to the first change that is seen, and from
// its release to the text in the sample mail, less what the two services needed for their answers.

import { execFileSync } from 'node:child_process'
import { join } from 'node:path'
import { setTimeout as sleep } from 'node:timers/promises'
import { monotonicMs } from '../e2e/application'
import { startVirtualDesktop, until } from '../e2e/desktop'
import { agreeAndContinue, lendHand } from '../e2e/person'
import { median, quantile } from './quantile'
import type { BenchRow } from './row'
import { SENTENCES } from './sentences'
import { startTimedApplication } from './timed-application'

const PRESSES = 20
const TAKES = 12
/** Long enough that two presses are no double tap. */
const PAUSE_MS = 600

export async function run(): Promise<BenchRow[]> {
  const desktop = await startVirtualDesktop()
  const { application, see, happened, takeMoments } = await startTimedApplication(desktop, {
    person: 'newcomer',
  })
  /** The page tells its times by the calendar. */
  const toMonotonic = (time: number) => time - Date.now() + monotonicMs()
  const reach = (heading: string) =>
    until(heading, () =>
      application.inPage(`(() => {
        if (document.querySelector('h1')?.innerText === ${JSON.stringify(heading)}) return true
        if (!document.querySelector('[inert]')) [...document.querySelectorAll('footer button')].at(-1)?.click()
        return false
      })()`),
    )
  /** When the next change of an element has been drawn. */
  const nextChange = (selector: string) =>
    application.inPage<number>(`new Promise((done) => {
      const changes = new MutationObserver(() => {
        changes.disconnect()
        requestAnimationFrame(() => setTimeout(() => done(performance.timeOrigin + performance.now())))
      })
      const options = { subtree: true, childList: true, attributes: true, attributeFilter: ['class'] }
      changes.observe(document.querySelector(${JSON.stringify(selector)}), options)
    })`)

  const answers: number[] = []
  const texts: number[] = []
  try {
    await agreeAndContinue(application)
    const hand = await lendHand(desktop, ({ event, at }) => see(event, at))

    await reach('Hold to dictate')
    // The widget is started anew for this step.
    await sleep(2000)
    for (let press = 0; press < PRESSES; press++) {
      takeMoments()
      const change = nextChange('kbd')
      await sleep(50)
      hand('down')
      await happened('down')
      hand('up')
      const changedAt = toMonotonic(await change)
      answers.push(changedAt - takeMoments().down!)
      await sleep(PAUSE_MS)
    }

    await reach('Speak an email, send a written one')
    await sleep(1000)
    const sound = join(desktop.folder, 'sentence.wav')
    for (const sentence of SENTENCES.slice(0, TAKES)) {
      // A release is answered after the last word has come in: silence leaves nothing to wait for.
      execFileSync('flite', ['-voice', 'slt', '-t', sentence, '-o', sound])
      takeMoments()
      hand('down')
      await happened('hearing')
      await desktop.play(sound)
      await sleep(500)
      const text = application.inPage<number>(`new Promise((done) => {
        const look = () => document.querySelector('[aria-label=Email] .whitespace-pre-wrap')
          ? setTimeout(() => done(performance.timeOrigin + performance.now())) : requestAnimationFrame(look)
        look()
      })`)
      hand('up')
      const shownAt = toMonotonic(await text)
      await happened('close')
      const { up = 0, finalize = 0, confirmed = 0, stylingMs = 0 } = takeMoments()
      texts.push(shownAt - up - (confirmed - finalize) - stylingMs)
    }
  } finally {
    await desktop.close()
  }

  const row = (name: string, values: number[], aim: number): BenchRow => ({
    name,
    value: `${median(values).toFixed(0)} ms, 95th percentile ${quantile(values, 0.95).toFixed(0)} ms`,
    aim,
  })
  return [
    row('press of the key to the first change on the screen', answers, 50),
    row('release of the key to the text in the mail, own cost', texts, 60),
  ]
}
