import Gio from 'gi://Gio'
import GLib from 'gi://GLib'
import { clearUpAfter } from './memory'

/** Bytes that handling a line leaves behind, besides the line itself, until they are cleared up. */
const WASTE_OF_A_LINE = 1000

/** Reads standard input, or another descriptor, line by line until the other side closes it, or breaks. */
export function readLines(onLine: (line: string) => void, onEnd: () => void, descriptor = 0): void {
  const input = new Gio.DataInputStream({
    base_stream: Gio.UnixInputStream.new(descriptor, false),
    buffer_size: 256 * 1024,
  })

  function next(): void {
    input.read_line_async(GLib.PRIORITY_DEFAULT, null, (_: unknown, result: unknown) => {
      const line = finish(result)
      if (line === null) return onEnd()
      // Reads on first: a line that can't be handled must not be the last one.
      next()
      clearUpAfter(line.length + WASTE_OF_A_LINE)
      if (line) onLine(line)
    })
  }

  /** Null at the end, and nothing in the place of a line that is no text. */
  function finish(result: unknown): string | null {
    try {
      return input.read_line_finish_utf8(result)[0]
    } catch (error) {
      return error instanceof GLib.ConvertError ? '' : null
    }
  }
  next()
}
