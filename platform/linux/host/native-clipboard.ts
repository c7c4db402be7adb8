// What is copied, for the native programs of a desktop on Wayland. GNOME passes on to them whatever is copied under X11. Sway
// and older versions of KDE do so only while a program of X11 is in front. All but GNOME let any program put something there
// itself.

import Gio from 'gi://Gio'
import GLib from 'gi://GLib'
import type { Contents } from '../../../gjs/x11/selection'

export interface NativeOffer {
  /** Empties their clipboard, unless something else was copied since. */
  withdraw(): void
}

interface Listeners {
  onOffered(): void
  /** Somebody reads it. */
  onAsked(format: string): void
  /** Something else was copied. */
  onReplaced(): void
}

/** It was built to the folder of this program. */
const PROGRAM = `${GLib.path_get_dirname(GLib.filename_from_uri(import.meta.url)[0])}/native-clipboard`

export function offerToNativePrograms(
  contents: Contents,
  { onOffered, onAsked, onReplaced }: Listeners,
): NativeOffer {
  const texts = [...contents].flatMap(([format, content]) =>
    typeof content === 'function' ? [] : [{ format, bytes: content.bytes }],
  )
  const program = Gio.Subprocess.new(
    [PROGRAM, ...texts.flatMap(({ format, bytes }) => [format, `${bytes.length}`])],
    Gio.SubprocessFlags.STDIN_PIPE | Gio.SubprocessFlags.STDOUT_PIPE,
  )
  for (const { bytes } of texts) program.get_stdin_pipe().write_all(bytes, null)
  const news = Gio.DataInputStream.new(program.get_stdout_pipe())

  function next(): void {
    news.read_line_async(GLib.PRIORITY_DEFAULT, null, (_: unknown, result: unknown) => {
      const [line] = news.read_line_finish_utf8(result)
      if (line === null) return
      next()
      if (line === 'offered') onOffered()
      else if (line === 'replaced') onReplaced()
      else onAsked(line)
    })
  }
  next()
  return { withdraw: () => program.force_exit() }
}
