// Borrows the clipboard: what it holds is kept in every format, the text to paste takes its place, and all of
// it is put back once the program in front has read the text.

import Gdk from 'gi://Gdk?version=3.0'
import GdkPixbuf from 'gi://GdkPixbuf?version=2.0'
import Gtk from 'gi://Gtk?version=3.0'
import { pause } from './time'

/** The clipboard, and what is marked with the mouse: terminals paste the latter. */
export type SelectionName = 'CLIPBOARD' | 'PRIMARY'

interface Content {
  type: string
  format: number
  bytes: Uint8Array
}
/** By format. Some pictures are drawn only when asked for. */
type Contents = Map<string, Content | (() => Content | null)>

interface Kept {
  contents: Contents
  /** The owner hangs: its text comes when it goes on. */
  late?: Promise<Contents>
}

const READ_MS = 1500
/** What there is to read is told at once by every program that doesn't hang. */
const FORMATS_MS = 500
/** A program may ask for the same text more than once while it pastes. */
const QUIET_MS = 80
const NOT_CONTENT = /^(TARGETS|TIMESTAMP|MULTIPLE|SAVE_TARGETS|DELETE|INSERT_SELECTION|INSERT_PROPERTY)$/
const TEXT_FORMATS = ['UTF8_STRING', 'text/plain;charset=utf-8', 'text/plain', 'STRING', 'TEXT']
/** Clipboard histories leave out what is marked so: the text only passes through. */
const SECRET = 'x-kde-passwordManagerHint'

export interface Selection {
  /** Empty when there is no text, or nobody gives it. */
  readText(): Promise<string>
  /** How often any program has put something there. */
  changes(): number
  /** Offers a text for pasting, until it is given back. */
  lend(text: string, html?: string): Promise<Loan>
  /** Resolves when nothing is lost by ending this process, which keeps what it put back. */
  released(): Promise<void>
}

export interface Loan {
  /** Resolves as soon as the text is read after this call; rejects when nobody does in this time. */
  taken(ms: number): Promise<true>
  /** Puts back what was there, unless the user has copied something in the meantime. */
  end(): Promise<void>
}

export function createSelection(name: SelectionName): Selection {
  const owner = new Gtk.Invisible()
  const clipboard = Gtk.Clipboard.get(name)
  /** What this process offers now; null while another program has the selection. */
  let offered: Contents | null = null
  let lent: Contents | null = null
  /** What the user had copied before the last loan. */
  let kept: Kept = { contents: new Map() }
  let changes = 0
  let lastRead = 0
  let onRead = (): void => {}
  let onReleased = (): void => {}

  // biome-ignore lint/suspicious/noExplicitAny: the library is untyped
  owner.connect('selection-get', (_owner: unknown, answer: any) => {
    const entry = offered?.get(answer.get_target())
    const content = typeof entry === 'function' ? entry() : entry
    if (!content) return
    answer.set(content.type, content.format, content.bytes)
    if (content.type === SECRET) return
    lastRead = Date.now()
    onRead()
  })
  owner.connect('selection-clear-event', () => {
    offered = null
    onReleased()
    return false
  })

  clipboard.connect('owner-change', () => {
    changes++
  })

  function offer(contents: Contents): void {
    Gtk.selection_clear_targets(owner, name)
    for (const format of contents.keys()) Gtk.selection_add_target(owner, name, format, 0)
    offered = Gtk.selection_owner_set(owner, name, Gdk.CURRENT_TIME) ? contents : null
  }

  function empty(): void {
    offered = null
    Gtk.selection_owner_set(null, name, Gdk.CURRENT_TIME)
  }

  function giveBack(loan: Contents, contents: Contents): void {
    if (offered !== loan) return
    if (contents.size > 0) offer(contents)
    else empty()
  }

  return {
    readText: async () =>
      (await within(
        READ_MS,
        new Promise<string>((resolve) =>
          clipboard.request_text((_clipboard: Clipboard, text: string | null) => resolve(text ?? '')),
        ),
      )) ?? '',
    changes: () => changes,
    released: () =>
      new Promise((resolve) => {
        if (offered) onReleased = resolve
        else resolve()
      }),
    async lend(text, html) {
      if (!offered) kept = await read(clipboard)
      else if (offered !== lent) kept = { contents: offered }
      const { contents, late } = kept
      const loan = textContents(text, html)
      lent = loan
      offer(loan)
      return {
        taken: (ms) =>
          new Promise((resolve, reject) => {
            onRead = () => resolve(true)
            setTimeout(() => reject(new Error('Nobody read the text')), ms)
          }),
        async end() {
          while (Date.now() - lastRead < QUIET_MS) await pause(QUIET_MS)
          if (late) void late.then((text) => giveBack(loan, text))
          else giveBack(loan, contents)
        },
      }
    },
  }
}

function textContents(text: string, html?: string): Contents {
  const encoder = new TextEncoder()
  const contents: Contents = new Map()
  for (const type of TEXT_FORMATS)
    contents.set(type, {
      type: type === 'TEXT' || type === 'STRING' ? 'UTF8_STRING' : type,
      format: 8,
      bytes: encoder.encode(text),
    })
  if (html) contents.set('text/html', { type: 'text/html', format: 8, bytes: encoder.encode(html) })
  contents.set(SECRET, { type: SECRET, format: 8, bytes: encoder.encode('secret') })
  return contents
}

// biome-ignore lint/suspicious/noExplicitAny: the library is untyped
type Clipboard = any

function request(clipboard: Clipboard, format: string): Promise<Content | null> {
  return new Promise((resolve) =>
    clipboard.request_contents(format, (_clipboard: Clipboard, answer: Clipboard) =>
      resolve(contentOf(answer)),
    ),
  )
}

async function read(clipboard: Clipboard): Promise<Kept> {
  // Asked for before anything is known: a program that hangs answers what it was asked while it had the clipboard.
  const text = request(clipboard, 'UTF8_STRING')
  const formats = await within(
    FORMATS_MS,
    new Promise<string[]>((resolve) =>
      clipboard.request_targets((_clipboard: Clipboard, targets: string[] | null) => resolve(targets ?? [])),
    ),
  )
  if (!formats) return { contents: new Map(), late: text.then(inTextFormats) }

  const wanted = formats.filter((format) => !NOT_CONTENT.test(format))
  // A program that holds a picture offers it in every picture format there is, and would draw each of them now.
  const drawable = wanted.includes('image/png') ? wanted.filter((format) => format in WRITERS) : []
  const contents: Contents = new Map()
  await Promise.all(
    wanted
      .filter((format) => !drawable.includes(format))
      .map(async (format) => {
        const content = await within(READ_MS, format === 'UTF8_STRING' ? text : request(clipboard, format))
        if (content) contents.set(format, content)
      }),
  )
  const picture = contents.get('image/png')
  if (picture && typeof picture !== 'function')
    for (const format of drawable) contents.set(format, () => redraw(picture, format))
  return { contents }
}

const inTextFormats = (text: Content | null): Contents =>
  new Map(text ? TEXT_FORMATS.map((format) => [format, text]) : [])

function contentOf(answer: Clipboard): Content | null {
  if (answer.get_length() < 0) return null
  return { type: answer.get_data_type(), format: answer.get_format(), bytes: answer.get_data() }
}

const WRITERS: Record<string, string> = {
  'image/bmp': 'bmp',
  'image/x-bmp': 'bmp',
  'image/x-MS-bmp': 'bmp',
  'image/jpeg': 'jpeg',
  'image/tiff': 'tiff',
  'image/x-icon': 'ico',
  'image/x-ico': 'ico',
  'image/x-win-bitmap': 'ico',
  'image/vnd.microsoft.icon': 'ico',
  'application/ico': 'ico',
  'image/ico': 'ico',
  'image/icon': 'ico',
  'text/ico': 'ico',
}

function redraw(picture: Content, format: string): Content | null {
  try {
    const loader = GdkPixbuf.PixbufLoader.new()
    loader.write(picture.bytes)
    loader.close()
    const [, bytes] = loader.get_pixbuf().save_to_bufferv(WRITERS[format], [], [])
    return { type: format, format: 8, bytes }
  } catch {
    return null
  }
}

/** The answer of another program, or null when it doesn't come. */
function within<Value>(ms: number, answer: Promise<Value>): Promise<Value | null> {
  return Promise.race([answer, pause(ms).then(() => null)])
}
