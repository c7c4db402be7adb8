// The clipboard program: offers what the application copies, and keeps what it borrowed the clipboard from.
// GTK 4 alone can offer one content in several forms, so this is a program of its own.

import Gdk from 'gi://Gdk?version=4.0'
import Gio from 'gi://Gio'
import GLib from 'gi://GLib'
import Gtk from 'gi://Gtk?version=4.0'
import type { ClipboardCalls } from '../../hosted/protocol'
import { connectToCore } from './pipe'

const KEPT_SNAPSHOTS = 4
/** A program that doesn't hand out its content must not hold up a paste. */
const READ_TIMEOUT_MS = 1500

type Content = [type: string, bytes: unknown][]

Gtk.init()
const clipboard = Gdk.Display.get_default().get_clipboard()
const loop = GLib.MainLoop.new(null, false)
const snapshots = new Map<number, Content>()
let lastSnapshot = 0
let offered: Content = []

/** What the clipboard holds is known a moment after the start. */
const started = new Promise<void>((done) => {
  GLib.timeout_add(GLib.PRIORITY_DEFAULT, 50, () => {
    done()
    return GLib.SOURCE_REMOVE
  })
})

/** Asks the program that has the clipboard. One that hangs doesn't even notice that nobody waits for it any more. */
function ask<Value>(
  start: (cancel: unknown, done: (value: Value | null) => void) => void,
): Promise<Value | null> {
  const cancel = new Gio.Cancellable()
  return new Promise((resolve) => {
    const late = setTimeout(() => {
      cancel.cancel()
      resolve(null)
    }, READ_TIMEOUT_MS)
    start(cancel, (value) => {
      clearTimeout(late)
      resolve(value)
    })
  })
}

const read = (type: string): Promise<unknown> =>
  ask((cancel, done) =>
    clipboard.read_async([type], GLib.PRIORITY_DEFAULT, cancel, (_: unknown, result: unknown) => {
      try {
        const [stream] = clipboard.read_finish(result)
        const target = Gio.MemoryOutputStream.new_resizable()
        const flags = Gio.OutputStreamSpliceFlags.CLOSE_SOURCE | Gio.OutputStreamSpliceFlags.CLOSE_TARGET
        target.splice_async(stream, flags, GLib.PRIORITY_DEFAULT, cancel, (_s: unknown, spliced: unknown) => {
          try {
            target.splice_finish(spliced)
            done(target.steal_as_bytes())
          } catch {
            done(null)
          }
        })
      } catch {
        done(null)
      }
    }),
  )

const readText = (): Promise<string | null> =>
  ask((cancel, done) =>
    clipboard.read_text_async(cancel, (_: unknown, result: unknown) => {
      try {
        done(clipboard.read_text_finish(result))
      } catch {
        done(null)
      }
    }),
  )

function offer(content: Content): void {
  const forms = content.map(([type, bytes]) => Gdk.ContentProvider.new_for_bytes(type, bytes))
  if (!clipboard.set_content(forms.length > 0 ? Gdk.ContentProvider.new_union(forms) : null)) {
    throw new Error('The clipboard could not be written.')
  }
  offered = content
}

async function readAll(): Promise<Content> {
  const types: string[] = clipboard.get_formats().get_mime_types() ?? []
  const forms = await Promise.all(types.map(async (type) => [type, await read(type)] as const))
  const content = forms.filter(([, bytes]) => bytes !== null) as Content
  // Whoever asks is about to put something else there, and what its owner doesn't hand out would be lost.
  if (types.length > 0 && content.length === 0) throw new Error('The clipboard could not be read.')
  return content
}

const handlers = {
  async read() {
    await started
    return (await readText()) ?? ''
  },
  write(content: Record<string, string>) {
    const encoder = new TextEncoder()
    offer(Object.entries(content).map(([type, text]) => [type, GLib.Bytes.new(encoder.encode(text))]))
  },
  async save() {
    await started
    // Reading a picture's many forms from oneself takes a second.
    const content = clipboard.is_local() ? offered : await readAll()
    const id = ++lastSnapshot
    snapshots.set(id, content)
    snapshots.delete(id - KEPT_SNAPSHOTS)
    return { id }
  },
  restore(id: number) {
    const content = snapshots.get(id)
    if (!content) throw new Error('The earlier content of the clipboard is no longer known.')
    snapshots.delete(id)
    offer(content)
  },
}

connectToCore<ClipboardCalls, Record<string, never>>({
  handlers: () => handlers,
  // A clipboard manager, where there is one, takes over what would be lost with this program.
  onEnd: () => {
    clipboard.store_async(GLib.PRIORITY_DEFAULT, null, () => loop.quit())
    setTimeout(() => loop.quit(), 1000)
  },
})
loop.run()
