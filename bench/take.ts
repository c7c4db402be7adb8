// What a take costs by itself: the time between the release of the key and the text in another program's editor,
// less the silence that is waited for and less what the two services needed for their answers.

import { execFileSync } from 'node:child_process'
import { join } from 'node:path'
import { startVirtualDesktop } from '../e2e/desktop'
import { lendHand, openEditor, signIn } from '../e2e/person'
import { median, quantile } from './quantile'
import type { BenchRow } from './row'
import { startTimedApplication } from './timed-application'

const TAKES = Number(process.env.TAKES || 50)
const WARM_UP = 3
/** A press becomes a hold after this time; until then it may be a tap. */
const HOLD_MS = 200

export async function run(): Promise<BenchRow[]> {
  const desktop = await startVirtualDesktop()
  const { application, see, happened, takeMoments } = await startTimedApplication(desktop)
  let log = ''
  application.core.stdout?.on('data', (text) => {
    log += text
    const waited = /grace window.*waitedMs: ([\d.]+)/s.exec(String(text))
    if (waited) see('quietMs', Number(waited[1]))
  })

  const own: number[] = []
  const untilHeard: number[] = []
  const bare: number[] = []
  try {
    await signIn(application)
    await openEditor(desktop)
    const hand = await lendHand(desktop, ({ event, at }) => see(event, at))
    const sound = join(desktop.folder, 'sentence.wav')
    execFileSync('flite', ['-voice', 'slt', '-t', 'the weather is very nice today', '-o', sound])

    for (let take = -WARM_UP; take < TAKES; take++) {
      takeMoments()
      log = ''
      hand('down')
      await happened('hearing')
      await desktop.play(sound)
      hand('up')
      await happened('text').catch((cause) => {
        const reason =
          'No text came. On a busy machine, the local speech service may have been too late for it.'
        throw new Error(`${reason} The application wrote:\n${log}`, { cause })
      })
      await happened('close')
      const moments = takeMoments()
      const { down = 0, hearing = 0, up = 0, text = 0, finalize = 0, confirmed = 0 } = moments
      const { quietMs = 0, stylingMs = 0, deafMs = 0 } = moments
      hand('type')
      await happened('text')
      const typing = takeMoments()
      if (take >= 0) {
        own.push(text - up - quietMs - (confirmed - finalize) - stylingMs)
        untilHeard.push(hearing - down - deafMs)
        bare.push(typing.text! - typing.type!)
      }
      hand('clear')
    }
  } finally {
    await desktop.close()
  }

  const bareText = `${median(bare).toFixed(1)} ms`
  return [
    {
      name: `release of the key to the text, own cost, median of ${TAKES}`,
      value: `${median(own).toFixed(0)} ms`,
      bare: bareText,
      aim: 60,
    },
    { name: 'the same, 95th percentile', value: `${quantile(own, 0.95).toFixed(0)} ms`, aim: 120 },
    {
      name: `press of the key to the first streamed sound, less ${HOLD_MS} ms for the hold`,
      value: `${(median(untilHeard) - HOLD_MS).toFixed(0)} ms`,
      aim: 60,
    },
    {
      name: 'the same, 95th percentile',
      value: `${(quantile(untilHeard, 0.95) - HOLD_MS).toFixed(0)} ms`,
      aim: 120,
    },
  ]
}
