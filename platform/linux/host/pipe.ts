import Gio from 'gi://Gio'
import GLib from 'gi://GLib'
import { type Calls, createLink, type Handlers, type Link } from '../../hosted/link'

/** The core writes to this program's standard input and reads its standard output. */
export function connectToCore<Ours extends Calls, Theirs extends Calls>(options: {
  handlers(): Handlers<Ours>
  onEnd(): void
}): Link<Theirs> {
  const input = new Gio.DataInputStream({ base_stream: new Gio.UnixInputStream({ fd: 0, close_fd: false }) })
  const output = new Gio.UnixOutputStream({ fd: 1, close_fd: false })
  const encoder = new TextEncoder()
  const link = createLink<Ours, Theirs>({
    write: (line) => output.write_all(encoder.encode(`${line}\n`), null),
    handlers: options.handlers,
    onError: (error) => printerr(error),
  })

  function readLine(): void {
    input.read_line_async(GLib.PRIORITY_DEFAULT, null, (_: unknown, result: unknown) => {
      const [line] = input.read_line_finish_utf8(result)
      if (line === null) return options.onEnd()
      link.receive(line)
      readLine()
    })
  }
  readLine()
  return link
}
