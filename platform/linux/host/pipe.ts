import Gio from 'gi://Gio'
import { readLines } from '../../../gjs/program/lines'
import { type Calls, createLink, type Handlers, type Link } from '../../hosted/link'

/** The core writes to this program's standard input and reads its standard output. */
export function connectToCore<Ours extends Calls, Theirs extends Calls>(options: {
  handlers(): Handlers<Ours>
  onEnd(): void
}): Link<Theirs> {
  const output = new Gio.UnixOutputStream({ fd: 1, close_fd: false })
  const encoder = new TextEncoder()
  const link = createLink<Ours, Theirs>({
    write: (line) => output.write_all(encoder.encode(`${line}\n`), null),
    handlers: options.handlers,
    onError: (error) => printerr(error),
  })

  readLines(link.receive, options.onEnd)
  return link
}
