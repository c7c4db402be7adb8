import GLib from 'gi://GLib'
import { processOf } from '../../../gjs/x11/process'
import type { Program } from './program'

/** Part of every program that is made of Chromium, whatever it is called. */
const PART = 'chrome_100_percent.pak'

export function isChromium({ window }: Program): boolean {
  try {
    const pid = processOf(window)
    const program = GLib.file_read_link(`/proc/${pid}/exe`)
    // A program in a container has folders of its own.
    const folder = `/proc/${pid}/root${GLib.path_get_dirname(program)}`
    return GLib.file_test(`${folder}/${PART}`, GLib.FileTest.EXISTS)
  } catch {
    return false
  }
}
