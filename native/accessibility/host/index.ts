// The half of the accessibility module that talks to other programs. It is a process of its own, so that a
// program that hangs or breaks can hold up or end nothing but this.

import Gio from 'gi://Gio'
import Gtk from 'gi://Gtk?version=3.0'
import { readLines } from '../../../gjs/program/lines'
import { startWithoutTheme } from '../../../gjs/program/theme'
import { createQueue } from '../../../shared/queue'
import type { Answer, OperationName, Operations, Request } from '../protocol'
import { watchActivity } from './activity'
import { createClipboard } from './clipboard'
import { connect } from './element'
import { createFocus } from './focus'
import { createInserter } from './insert'
import { watchMarks } from './marks'
import { createPaste } from './paste'
import { createPlaces } from './places'
import { createReader } from './read'
import { createScreenReader } from './screen-context'
import { createSelectedText } from './selected'
import { createTalkKeys } from './talk-keys'

startWithoutTheme()
connect()

const focus = createFocus()
const clipboard = createClipboard('CLIPBOARD')
const marked = createClipboard('PRIMARY')
const talkKeys = createTalkKeys()
const activity = watchActivity(talkKeys, focus)
const marks = watchMarks(marked, clipboard, activity)
const selected = createSelectedText(focus, marks, activity, clipboard)
const places = createPlaces({ focus, activity, marks, selected })
const paste = createPaste({ clipboard, marked, activity })
const inserter = createInserter(focus, paste, selected, activity, places)

/** Texts go in one after the other, in the order they were sent. */
const texts = createQueue()

const operations: Operations = {
  insert: (request) => texts.run(() => inserter.insert(request)),
  replace: (request) => texts.run(() => inserter.replace(request)),
  markedText: async () => ({ text: await marked.readText(), mark: marked.changes() }),
  setHotkeys: talkKeys.set,
  notePlace: places.notePlace,
  hasMovedOn: places.hasMovedOn,
  ...createReader(focus),
  copySelection: selected.copySelection,
  postCopy: selected.postCopy,
  ...createScreenReader(focus, clipboard.whenRead),
}

/** The others ask the program in front, also for the next take while the text of the last one goes in. */
const ASK_IN_TURN = new Set<OperationName>(['insert', 'replace', 'setHotkeys'])

const output = Gio.UnixOutputStream.new(1, false)

function send(answer: Answer): void {
  output.write_all(new TextEncoder().encode(`${JSON.stringify(answer)}\n`), null)
}

async function answer({ id, operation, argument, until }: Request): Promise<void> {
  if (!ASK_IN_TURN.has(operation)) await clipboard.whenRead()
  if (until && Date.now() > until) return send({ id })
  try {
    send({ id, answer: await operations[operation](argument as never) })
  } catch (error) {
    printerr(`${operation}: ${error}`)
    send({ id })
  }
}

/** The core has gone; what the user had copied must not go with it. */
async function end(): Promise<void> {
  focus.stop()
  await clipboard.released()
  Gtk.main_quit()
}

readLines(
  (line) => void answer(JSON.parse(line)),
  () => void end(),
)
Gtk.main()
