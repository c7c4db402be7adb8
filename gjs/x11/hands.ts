// Sees every key and mouse button on the desktop, and takes none away from the program in front. The X server tells
// of them without the repeats of a key that is held, and knows which ones were held before.

import { clearUpAfter } from '../program/memory'
import { connectToXServer } from './server'

const QUERY_KEYMAP = 44
const SELECT_EVENTS = 46
const QUERY_VERSION = 47
const ALL_KEYBOARDS_AND_MICE = 1
const EXTENSION_EVENT = 35
const KEY_PRESS = 13
const KEY_RELEASE = 14
const BUTTON_PRESS = 15
const BUTTON_RELEASE = 16
const TOUCH_BEGIN = 22
const TOUCH_END = 24
const LEFT_BUTTON = 1
const TRY_AGAIN_MS = 2000
/** Bytes that handling an event leaves behind, until they are cleared up. */
const WASTE_OF_AN_EVENT = 1000

export interface Hands {
  /** The keys that are down already when the watching begins. */
  onHeld?(codes: number[]): void
  onKey?(code: number, pressed: boolean): void
  /** The wheel presses buttons, too. `time` is when it happened, in milliseconds. */
  onButton(button: number, pressed: boolean, time: number): void
}

/** The connection to the X server: one that nothing refers to any more would be closed. */
let server: ReturnType<typeof connectToXServer> | null = null

export function watchHands(hands: Hands): void {
  if (server) return
  try {
    server = watch(hands)
  } catch (error) {
    // The X server may have too many programs to serve right now.
    printerr(String(error))
    setTimeout(() => watchHands(hands), TRY_AGAIN_MS)
  }
}

function watch({ onHeld, onKey, onButton }: Hands) {
  const connection = connectToXServer()
  const { root, request, read, readAnswer, findExtension, listen } = connection

  const extension = findExtension('XInputExtension')
  // Since version 2.1 it also tells of keys that an open menu keeps to itself.
  request(extension, QUERY_VERSION, 2 | (2 << 16))
  readAnswer()
  request(QUERY_KEYMAP, 0)
  const keymap = readAnswer()
  onHeld?.([...Array(256).keys()].filter((code) => keymap.getUint8(8 + (code >> 3)) & (1 << (code & 7))))

  const wanted = [KEY_PRESS, KEY_RELEASE, BUTTON_PRESS, BUTTON_RELEASE, TOUCH_BEGIN, TOUCH_END]
  const mask = wanted.reduce((bits, event) => bits | (1 << event), 0)
  request(extension, SELECT_EVENTS, root, 1, ALL_KEYBOARDS_AND_MICE | (1 << 16), mask)

  function readEvent(): () => void {
    const event = read(32)
    if (event.getUint8(0) !== EXTENSION_EVENT) return () => {}
    read(event.getUint32(4, true) * 4)
    const kind = event.getUint16(8, true)
    const time = event.getUint32(12, true)
    const code = event.getUint32(16, true)
    if (kind === KEY_PRESS || kind === KEY_RELEASE) return () => onKey?.(code, kind === KEY_PRESS)
    // A finger on the screen does what that button does.
    if (kind === TOUCH_BEGIN || kind === TOUCH_END)
      return () => onButton(LEFT_BUTTON, kind === TOUCH_BEGIN, time)
    return () => onButton(code, kind === BUTTON_PRESS, time)
  }

  listen(function readEvents(hasMore) {
    const events = []
    while (hasMore()) events.push(readEvent())
    // Listens on first: one that can't be handled must not be the last.
    listen(readEvents)
    clearUpAfter(events.length * WASTE_OF_AN_EVENT)
    for (const happen of events) happen()
  })
  return connection
}
