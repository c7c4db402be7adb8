import Gio from 'gi://Gio'
import GLib from 'gi://GLib'
import { processOf } from '../../../gjs/x11/process'
import { isNative } from '../../../gjs/x11/window'
import type { Program } from './program'

/** Part of every program that is made of Chromium. Many call it by their own names: "msedge_100_percent.pak". */
const PART = '_100_percent.pak'
/** Where commands lie by the thousand. Looking through them takes too long, and such a part is never among them. */
const COMMANDS = '/usr/bin'

export function isChromium({ window, pid: told }: Program): boolean {
  try {
    const pid = isNative(window) ? told : processOf(window)
    const folder = GLib.path_get_dirname(GLib.file_read_link(`/proc/${pid}/exe`))
    if (folder === COMMANDS) return false
    // A program in a container has folders of its own.
    const beside = Gio.File.new_for_path(`/proc/${pid}/root${folder}`)
    const files = beside.enumerate_children('standard::name', Gio.FileQueryInfoFlags.NONE, null)
    for (let file = files.next_file(null); file; file = files.next_file(null))
      if (file.get_name().endsWith(PART)) return true
    return false
  } catch {
    return false
  }
}
