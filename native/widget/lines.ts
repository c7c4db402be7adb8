// The program's only link to the core: one JSON object a line, in on standard input and out on standard output.

import Gio from 'gi://Gio'
import { readLines } from '../../gjs/program/lines'
import type { FromWidget, ToWidget } from '../../main/desktop/widget/messages'

/** The name of each message begins so on the line. Inside this program names go without it. */
const PREFIX = 'widget-bridge:'

export type Message = { [Name in keyof ToWidget]: { channel: Name; payload: ToWidget[Name] } }[keyof ToWidget]

export type Send = <Name extends keyof FromWidget>(
  channel: Name,
  ...payload: undefined extends FromWidget[Name] ? [payload?: FromWidget[Name]] : [payload: FromWidget[Name]]
) => void

/** The messages that carry nothing but their name. */
export type Plain = {
  [Name in keyof FromWidget]: FromWidget[Name] extends undefined ? Name : never
}[keyof FromWidget]

/** Reads lines until the core closes its end. A line that is no message is skipped. */
export function readMessages(onMessage: (message: Message) => void, onEnd: () => void): void {
  readLines((line) => {
    const message = parse(line)
    if (message) onMessage(message)
  }, onEnd)
}

function parse(line: string): Message | null {
  try {
    const { channel, payload } = JSON.parse(line)
    // The core is checked against the same list of messages.
    return channel.startsWith(PREFIX) ? ({ channel: channel.slice(PREFIX.length), payload } as Message) : null
  } catch {
    return null
  }
}

export function createSend(): Send {
  const output = Gio.UnixOutputStream.new(1, false)
  const encoder = new TextEncoder()
  return (channel, ...[payload]) => {
    const line = JSON.stringify({ channel: PREFIX + channel, payload })
    try {
      output.write_all(encoder.encode(`${line}\n`), null)
    } catch {
      // The core is gone. Its end of the lines tells so too, and then this program must still be able to leave.
    }
  }
}
