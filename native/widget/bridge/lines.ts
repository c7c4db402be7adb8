// The program's only link to the core: one JSON object a line, in on standard input and out on standard output.

import Gio from 'gi://Gio'
import GLib from 'gi://GLib'

/** Every channel's name begins so on the line, and nowhere in this program. */
const PREFIX = 'widget-bridge:'

export interface Message {
  channel: string
  payload?: Record<string, unknown>
}

export type Send = (channel: string, payload?: Record<string, unknown>) => void

/** Reads lines until the core closes its end. A line that is no message is skipped. */
export function readMessages(onMessage: (message: Message) => void, onEnd: () => void): void {
  const input = Gio.DataInputStream.new(Gio.UnixInputStream.new(0, false))
  const decoder = new TextDecoder()

  function next(): void {
    input.read_line_async(GLib.PRIORITY_DEFAULT, null, (_: unknown, result: unknown) => {
      let line: Uint8Array | null
      try {
        line = input.read_line_finish(result)[0]
      } catch {
        line = null
      }
      if (!line) return onEnd()
      // Reads on first: a message that can't be handled must not be the last one.
      next()
      const message = parse(decoder.decode(line))
      if (message) onMessage(message)
    })
  }
  next()
}

function parse(line: string): Message | null {
  try {
    const { channel, payload } = JSON.parse(line)
    return channel.startsWith(PREFIX) ? { channel: channel.slice(PREFIX.length), payload } : null
  } catch {
    return null
  }
}

export function createSend(): Send {
  const output = Gio.UnixOutputStream.new(1, false)
  const encoder = new TextEncoder()
  return (channel, payload) => {
    const line = JSON.stringify({ channel: PREFIX + channel, payload })
    output.write_all(encoder.encode(`${line}\n`), null)
  }
}
