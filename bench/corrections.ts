// What it costs to look after a text that was just put into a long document.

import { execFileSync } from 'node:child_process'
import { writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { setTimeout as sleep } from 'node:timers/promises'
import { startVirtualDesktop, until } from '../e2e/desktop'
import { createTextAccess } from '../e2e/text-access'
import { createPasteCorrectionWatch } from '../main/dictionary/watch'
import { createRuntimeClock } from '../shared/clock'
import { processorTime } from './processor-time'
import type { BenchRow } from './row'

/**
 * Twenty words in 100 characters; 5,000 such lines make the 100,000 words named in the result.
 */
const LINE = `${'word '.repeat(19)}word\n`
const LINES = 5000
const TEXT = 'Please send the report to my brother before Monday.'
const MEASURED_MS = 20_000

/**
 * Direct children only. pgrep fails when it finds none, and then this throws, so a child must
 * already be running.
 */
const children = () =>
  execFileSync('pgrep', ['-P', String(process.pid)], { encoding: 'utf8' })
    .trim()
    .split('\n')
    .map(Number)

export async function run(): Promise<BenchRow[]> {
  const desktop = await startVirtualDesktop()
  try {
    const document = join(desktop.folder, 'document.txt')
    writeFileSync(document, LINE.repeat(LINES))
    // Taken before the text access and the editor start, so that subtracting it later leaves just
    // the processes that came after.
    const others = new Set(children())
    const text = createTextAccess(desktop)
    desktop.start('zenity', ['--text-info', '--editable', `--filename=${document}`])
    let inserted = await text.insertText(TEXT)
    await until('the editor', async () => {
      // The editor takes a while to accept text. The check stops a second insert once a range is
      // known, and that range is what the watch is given below.
      if (!inserted.range) inserted = await text.insertText(TEXT)
      return inserted.range !== undefined
    })
    // The editor is at rest only when its cursor no longer blinks.
    await sleep(12_000)

    let reads = 0
    const watch = createPasteCorrectionWatch({
      async readTextAroundRange(request) {
        const read = await text.readTextAroundRange(request)
        // Failed reads do not count, so the check at the end proves that the text was really
        // reached.
        if (read.success) reads++
        return read
      },
      onEdit() {},
      clock: createRuntimeClock(),
    })
    // The core, the program that reads for it, and the editor that is read.
    const pids = [process.pid, ...children().filter((pid) => !others.has(pid))]
    // Both figures cover the same processes for the same length of time: a result of 400 would
    // give 100 * 400 / 20,000 = 2 %.
    const share = async () => (100 * (await processorTime(pids, MEASURED_MS))) / MEASURED_MS
    // Must come before the watch starts, as it is the idle load to compare with.
    const bare = await share()
    watch.startPasteCorrectionWatch(inserted, TEXT)
    const watched = await share()
    watch.finalizePasteCorrectionWatch()
    // With hardly any reads the watched figure would be that of an idle program, so the run fails
    // instead of reporting it.
    if (reads < 20) throw new Error(`The text was read only ${reads} times`)
    return [
      {
        name: 'Share of a core, in 100,000 words',
        value: `${watched.toFixed(2)} %`,
        bare: `${bare.toFixed(2)} %`,
        aim: 1,
      },
    ]
  } finally {
    await desktop.close()
  }
}
