// From the core's insert to the text standing in another program's editor.

import { execFileSync } from 'node:child_process'
import { startVirtualDesktop, until } from '../e2e/desktop'
import { createTextAccess } from '../e2e/text-access'
import type { BenchRow } from './row'

const INSERTS = 100
/**
 * Plain ASCII, so that its length is the same in characters and in bytes when the bare calls pass
 * it on.
 */
const TEXT = 'People dictate a sentence or two,\n\nof this length.'

/** The one call that puts text into a field, again and again, by a program that does nothing else. */
const BARE_CALLS = `
  imports.gi.versions.Atspi = '2.0'
  const { Atspi, GLib } = imports.gi
  Atspi.init()
  const isField = (states) =>
    states.contains(Atspi.StateType.FOCUSED) && states.contains(Atspi.StateType.EDITABLE)
  function find(element) {
    if (isField(element.get_state_set())) return element
    for (let at = 0; at < element.get_child_count(); at++) {
      const found = find(element.get_child_at_index(at))
      if (found) return found
    }
    return null
  }
  const field = find(Atspi.get_desktop(0))
  const started = GLib.get_monotonic_time()
  for (let i = 0; i < ${INSERTS}; i++) field.insert_text(0, ${JSON.stringify(TEXT)}, ${TEXT.length})
  print((GLib.get_monotonic_time() - started) / 1000 / ${INSERTS})`

export async function run(): Promise<BenchRow[]> {
  const desktop = await startVirtualDesktop()
  try {
    const text = createTextAccess(desktop)
    desktop.start('zenity', ['--text-info', '--editable'])
    // Repeats until the editor has come up and takes the text. The insert that succeeds here lies
    // before the clock starts and is not counted.
    await until('the editor', async () => (await text.insertText(TEXT)).range !== undefined)
    const started = performance.now()
    // Each insert waits for the one before, so the total divided by the count is the time of a
    // single one: 500 ms for 100 would be 5 ms.
    for (let i = 0; i < INSERTS; i++) await text.insertText(TEXT)
    const value = (performance.now() - started) / INSERTS
    // Needs the editor still open and focused, as the script looks for the focused field on the
    // same desktop. It prints milliseconds for one call, the unit of the value above.
    const bare = Number(execFileSync('gjs', ['-c', BARE_CALLS], { env: desktop.env }).toString())
    return [
      {
        name: 'Insert, read back and confirmed',
        value: `${value.toFixed(2)} ms`,
        bare: `${bare.toFixed(2)} ms`,
        ratio: value / bare,
      },
    ]
  } finally {
    // Also runs when an insert or the script throws, so no desktop is left behind.
    await desktop.close()
  }
}
