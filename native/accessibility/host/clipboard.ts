// Borrows the clipboard: what it holds is kept in every format, the text to paste takes its place, and all of
// it is put back once the program in front has read the text.

import Gtk from 'gi://Gtk?version=3.0'
import { clearUpAfter } from '../../../gjs/program/memory'
import {
  type Contents,
  openSelection,
  type Reading,
  type SelectionName,
  textContents,
} from '../../../gjs/x11/selection'
import { frontProgram } from './program'
import { pause, soon, steadyNow } from './time'
import { wakeProgramInFront } from './wake'

/** A program may ask for the same text more than once while it pastes. */
const QUIET_MS = 80
/** How long a program may take to look at what has taken the place of its own copy, and then to see it. */
const LOOK_MS = 150
const SEE_MS = 20
/** How long a program may sleep over what it was sent. */
const WAKE_MS = 20
/** Clipboard histories leave out what is marked so: the text only passes through. */
const SECRET = 'x-kde-passwordManagerHint'

interface Loan {
  /** Resolves once the text is read after this call; rejects when nobody does in this time. */
  taken(ms: number): Promise<true>
  /** Puts back what was there, unless the user has copied something in the meantime. */
  end(): Promise<void>
}

export type Clipboard = ReturnType<typeof createClipboard>

/** What is marked with the mouse is a clipboard, too: terminals paste it. */
export function createClipboard(name: SelectionName) {
  const { readText, read, offer, offered, changes, requests, released } = openSelection(name, (format) => {
    if (format === SECRET) return
    lastRead = steadyNow()
    onRead()
  })
  let lent: Contents | null = null
  /** What the user had copied before the last loan. */
  let kept: Pick<Reading, 'contents' | 'late'> = { contents: new Map() }
  let lastRead = 0
  let onRead = (): void => {}
  /** The program that the user was in when they put something there. */
  let changedIn: string | undefined
  let onChange = (_programId: string | undefined): void => {}

  Gtk.Clipboard.get(name).connect('owner-change', () => {
    clearUpAfter(1000)
    changedIn = offered() ? undefined : frontProgram()?.id
    onChange(changedIn)
  })

  async function wake(): Promise<void> {
    wakeProgramInFront()
    await pause(WAKE_MS)
  }

  function giveBack(loan: Contents, contents: Contents): void {
    if (offered() === loan) offer(contents)
  }

  return {
    readText,
    changes,
    /** Tells of each change, and which program the user was in; undefined when it was this process. */
    watch(listener: typeof onChange): void {
      onChange = listener
    },
    /** This process keeps what it put back. */
    released,
    /** Offers a text for pasting, until it is given back. */
    async lend(text: string, html?: string): Promise<Loan> {
      const own = offered()
      if (!own) kept = await read()
      else if (own !== lent) kept = { contents: own }
      const { contents, late } = kept
      const loan = textContents(text, html)
      loan.set(SECRET, { type: SECRET, format: 8, bytes: new TextEncoder().encode('secret') })
      lent = loan
      const isCopyOfFront =
        name === 'CLIPBOARD' && changedIn !== undefined && changedIn === frontProgram()?.id
      const before = requests()
      offer(loan)
      // LibreOffice goes on pasting what was copied in it until it has looked at what took its place. What was only
      // marked is pasted by terminals, and those don't look.
      if (isCopyOfFront && (await soon(LOOK_MS, () => requests() > before))) await pause(SEE_MS)
      return {
        async taken(ms) {
          let isTaken = false
          onRead = () => {
            isTaken = true
          }
          for (const end = steadyNow() + ms; !isTaken; await wake())
            if (steadyNow() > end) throw new Error('Nobody read the text')
          return true
        },
        async end() {
          // One that has read the text but not acted on it would drop it when the clipboard changes hands.
          while (steadyNow() - lastRead < QUIET_MS) await wake()
          if (late) void late.then((text) => giveBack(loan, text))
          else giveBack(loan, contents)
        },
      }
    },
  }
}
