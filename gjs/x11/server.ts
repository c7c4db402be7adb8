// A connection of its own to the X server, for what no library under gjs asks it.

import Gdk from 'gi://Gdk?version=3.0'
import Gio from 'gi://Gio'
import GLib from 'gi://GLib'
import type { Native } from '../native'
import { readAnswer } from './answer'
import { COOKIE_NAME, findCookie, parseDisplay } from './authority'

const QUERY_EXTENSION = 98

const padded = (length: number): number => Math.ceil(length / 4) * 4

function readCookie(display: string): Uint8Array | null {
  const path = GLib.getenv('XAUTHORITY') ?? GLib.build_filenamev([GLib.get_home_dir(), '.Xauthority'])
  try {
    return findCookie(GLib.file_get_contents(path)[1], display, GLib.get_host_name())
  } catch {
    // Some servers let in all programs of their user.
    return null
  }
}

/** Where the X server may listen, in the order in which all programs try: the file may be left from another one. */
function addressesOf({ host, display }: ReturnType<typeof parseDisplay>): Native[] {
  if (host) return [new Gio.NetworkAddress({ hostname: host, port: 6000 + Number(display) })]
  const path = `/tmp/.X11-unix/X${display}`
  const { ABSTRACT, PATH } = Gio.UnixSocketAddressType
  return [ABSTRACT, PATH].map((type) => new Gio.UnixSocketAddress({ path, address_type: type }))
}

function open([first, ...others]: Native[]): Native {
  try {
    return new Gio.SocketClient({ enable_proxy: false }).connect(first, null)
  } catch (error) {
    if (others.length === 0) throw error
    return open(others)
  }
}

export function connectToXServer() {
  const place = parseDisplay(Gdk.Display.get_default().get_name())
  const socket = open(addressesOf(place))
  const input = new Gio.BufferedInputStream({ base_stream: socket.get_input_stream() })

  function read(length: number): DataView {
    const bytes = new Uint8Array(length)
    for (let at = 0; at < length; ) {
      const part: Uint8Array = input.read_bytes(length - at, null).toArray()
      if (part.length === 0) throw new Error('The X server has gone')
      bytes.set(part, at)
      at += part.length
    }
    return new DataView(bytes.buffer)
  }

  function send(bytes: Uint8Array): void {
    socket.get_output_stream().write_all(bytes, null)
  }

  function greet() {
    const cookie = readCookie(place.display) ?? new Uint8Array()
    const method = cookie.length > 0 ? COOKIE_NAME : ''
    const greeting = new Uint8Array(12 + padded(method.length) + padded(cookie.length))
    const head = new DataView(greeting.buffer)
    // Numbers come with their lowest byte first, in version 11 of the protocol.
    head.setUint8(0, 'l'.charCodeAt(0))
    head.setUint16(2, 11, true)
    head.setUint16(6, method.length, true)
    head.setUint16(8, cookie.length, true)
    greeting.set(new TextEncoder().encode(method), 12)
    greeting.set(cookie, 12 + padded(method.length))
    send(greeting)

    const answer = read(8)
    const server = read(answer.getUint16(6, true) * 4)
    if (answer.getUint8(0) !== 1) throw new Error('The X server refuses a connection')
    const vendorLength = server.getUint16(16, true)
    const formatCount = server.getUint8(21)
    return {
      /** The window that all others stand in. */
      root: server.getUint32(32 + padded(vendorLength) + 8 * formatCount, true),
      /** The first of the numbers for what this connection makes. */
      ownNumber: server.getUint32(4, true),
    }
  }

  /** Every request is a head and words of 32 bits: "opcode, detail, words". Several at once are served without a break. */
  function requestAll(requests: [opcode: number, detail: number, ...words: number[]][]): void {
    const words = requests.flatMap(([opcode, detail, ...rest]) => [
      opcode | (detail << 8) | ((rest.length + 1) << 16),
      ...rest,
    ])
    send(new Uint8Array(Uint32Array.from(words).buffer))
  }

  const request = (opcode: number, detail: number, ...words: number[]): void =>
    requestAll([[opcode, detail, ...words]])

  return {
    ...greet(),
    read,
    readAnswer: () => readAnswer(read),
    request,
    requestAll,
    /** The opcode of all that this extension is asked. */
    findExtension(name: string): number {
      const bytes = new Uint8Array(padded(name.length))
      bytes.set(new TextEncoder().encode(name))
      request(QUERY_EXTENSION, 0, name.length, ...new Uint32Array(bytes.buffer))
      return readAnswer(read).getUint8(9)
    },
    /** Calls back whenever there is something to read, which is to be read up then. */
    listen(onData: (hasMore: () => boolean) => void): void {
      input.fill_async(-1, GLib.PRIORITY_DEFAULT, null, (_: unknown, result: unknown) => {
        if (input.fill_finish(result) > 0) onData(() => input.get_available() > 0)
      })
    },
  }
}
