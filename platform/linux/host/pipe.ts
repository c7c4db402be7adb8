import Gio from 'gi://Gio'
import { readLines } from '../../../gjs/program/lines'
import { clearUpAfter } from '../../../gjs/program/memory'
import { type Calls, createLink, type Handlers, type Link } from '../../hosted/link'

/** No standard stream: those are handed on to whatever program this one opens, which may live longer. */
const LINE_TO_CORE = 3
/** What a page answers has been text, a value and text again: so many bytes of waste for each of its characters. */
const WASTE_OF_AN_ANSWER = 8

export function connectToCore<Ours extends Calls, Theirs extends Calls>(options: {
  handlers(): Handlers<Ours>
  onEnd(): void
}): Link<Theirs> {
  const output = new Gio.UnixOutputStream({ fd: LINE_TO_CORE, close_fd: false })
  const encoder = new TextEncoder()
  const link = createLink<Ours, Theirs>({
    write(line) {
      output.write_all(encoder.encode(`${line}\n`), null)
      clearUpAfter(WASTE_OF_AN_ANSWER * line.length)
    },
    handlers: options.handlers,
    onError: (error) => printerr(error),
  })

  readLines(link.receive, options.onEnd, LINE_TO_CORE)
  return link
}
