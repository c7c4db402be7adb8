// What the floating widget costs while nobody talks, and how smoothly it moves while somebody does.

import { execFile } from 'node:child_process'
import { setTimeout as sleep } from 'node:timers/promises'
import { promisify } from 'node:util'
import { startVirtualDesktop } from '../e2e/desktop'
import { startWidget } from '../e2e/widget-program'
import { processorTime } from './processor-time'
import type { BenchRow } from './row'

const IDLE_MS = 60_000
const SPEAKING_MS = 5000

/** Looks at the waveform as often as it can and counts how often it has changed. */
const COUNT_FRAMES = `
  imports.gi.versions.Gtk = '3.0'
  const { Gtk, Gdk, GLib } = imports.gi
  Gtk.init(null)
  const root = Gdk.get_default_root_window()
  const end = GLib.get_monotonic_time() + ${SPEAKING_MS} * 1000
  let frames = 0
  let last = ''
  while (GLib.get_monotonic_time() < end) {
    const pixels = Gdk.pixbuf_get_from_window(root, 1110, 352, 110, 32).get_pixels()
    const next = GLib.compute_checksum_for_data(GLib.ChecksumType.MD5, pixels)
    if (next !== last) frames++
    last = next
    GLib.usleep(2000)
  }
  print(frames)`

export async function run(): Promise<BenchRow[]> {
  const desktop = await startVirtualDesktop()
  try {
    const widget = await startWidget(desktop)
    await sleep(2000)
    const idle = await processorTime([widget.pid], IDLE_MS)

    widget.send('shell-state-changed', { phase: 'recording' })
    await sleep(1000)
    // As often as the core measures the voice.
    const voice = setInterval(() => {
      const audioSamples = Array.from({ length: 36 }, () => Math.random())
      widget.send('recording-patch', { audioLevel: 0.5, audioSamples })
    }, 33)
    const counting = promisify(execFile)('gjs', ['-c', COUNT_FRAMES], { env: desktop.env })
    const speaking = await processorTime([widget.pid], SPEAKING_MS)
    const frames = Number((await counting).stdout)
    clearInterval(voice)
    return [
      { name: 'Processor time of the idle widget in a minute', value: `${idle} ms` },
      { name: 'Processor time while recording', value: `${((100 * speaking) / SPEAKING_MS).toFixed(0)} %` },
      { name: 'Frames a second while recording', value: (frames / (SPEAKING_MS / 1000)).toFixed(0) },
    ]
  } finally {
    await desktop.close()
  }
}
