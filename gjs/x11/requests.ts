// Sees which window asks for what is copied or marked: GTK doesn't tell the program that offers it, and clipboard managers
// read all that is new.

import GdkX11 from 'gi://GdkX11?version=3.0'
import { clearUpAfter } from '../program/memory'
import type { SelectionName } from './selection'
import { connectToXServer } from './server'

const CREATE_CONTEXT = 1
const ENABLE_CONTEXT = 5
const ALL_PROGRAMS = 3
/** The request to hand over a selection, in 24 bytes. */
const CONVERT_SELECTION = 24
const LENGTH = 24
const HEAD_LENGTH = 32
const ANSWER = 1
const FROM_PROGRAM = 1
const TRY_AGAIN_MS = 2000
const WASTE_OF_A_REQUEST = 2000

/** Also for questions that are only about the formats. */
type Listener = (format: string, window: number) => void

const listeners = new Map<number, Listener>()
/** One that nothing refers to any more would be closed. */
let server: ReturnType<typeof connectToXServer> | null = null

/** Calls back whenever a program asks for it, whoever offers it. */
export function watchRequests(name: SelectionName, listener: Listener): void {
  listeners.set(GdkX11.x11_get_xatom_by_name(name), listener)
  connect()
}

function connect(): void {
  if (server) return
  try {
    server = watch()
  } catch (error) {
    // The X server may have too many programs to serve right now.
    printerr(String(error))
    setTimeout(connect, TRY_AGAIN_MS)
  }
}

function watch() {
  const connection = connectToXServer()
  const { ownNumber: context, request, read, findExtension, listen } = connection
  const extension = findExtension('RECORD')
  const range = [CONVERT_SELECTION | (CONVERT_SELECTION << 8), 0, 0, 0, 0, 0]
  request(extension, CREATE_CONTEXT, context, 0, 1, 1, ALL_PROGRAMS, ...range)
  request(extension, ENABLE_CONTEXT, context)

  /** Several may come together. */
  function readRequests(): DataView[] {
    const head = read(HEAD_LENGTH)
    // The X server has news for all programs, too, such as another keyboard layout.
    if (head.getUint8(0) !== ANSWER) return []
    const news = read(head.getUint32(4, true) * 4)
    if (head.getUint8(1) !== FROM_PROGRAM) return []
    const count = news.byteLength / LENGTH
    return Array.from({ length: count }, (_, at) => new DataView(news.buffer, at * LENGTH))
  }

  listen(function readNews(hasMore) {
    const requests = []
    while (hasMore()) requests.push(...readRequests())
    // Listens on first: one that can't be handled must not be the last.
    listen(readNews)
    clearUpAfter(requests.length * WASTE_OF_A_REQUEST)
    for (const request of requests) tell(request)
  })
  return connection
}

function tell(request: DataView): void {
  const [window, selection, format] = [4, 8, 12].map((at) => request.getUint32(at, true))
  listeners.get(selection!)?.(GdkX11.x11_get_xatom_name(format), window!)
}
