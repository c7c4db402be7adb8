// Puts a text where the user is typing by way of the clipboard.

import type { TextInsertionResult } from '../../../main/desktop/text/addon-types'
import { escapeHtml } from '../../../shared/text/html'
import { pastesByButton } from '../habits'
import { hasTerminalKeys } from '../terminals'
import type { Activity } from './activity'
import type { Clipboard } from './clipboard'
import type { Field } from './field'
import { modifiersReleased, press } from './keys'
import { pressPasteButton } from './paste-button'
import { frontProgram, type Program } from './program'
import { soon } from './time'

const TAKEN_MS = 1500
const ARRIVAL_MS = 600

interface PasteDeps {
  clipboard: Clipboard
  /** What is marked with the mouse. */
  marked: Clipboard
  activity: Activity
}

export interface PasteOptions {
  program: Program
  /** The text goes to a prompt. The program itself may be something else, such as an editor with a terminal in it. */
  isTerminal?: boolean
  resetFormatting?: boolean
}

type Paste = (field: Field | null, text: string, options: PasteOptions) => Promise<TextInsertionResult>

export function createPaste({ clipboard, marked, activity }: PasteDeps): Paste {
  return async (field, text, { program, isTerminal, resetFormatting }) => {
    if (!(await modifiersReleased())) return { success: false, error: 'FAILED' }
    const location = field?.target().location
    const before = field?.glance()
    const hasButton = pastesByButton(program.id)
    const terminalKeys = !hasButton && (isTerminal || hasTerminalKeys(program.id))
    const loans = [await clipboard.lend(text, resetFormatting ? plainHtml(text) : undefined)]
    // Which of the two a terminal pastes with this shortcut differs between them.
    if (terminalKeys) loans.push(await marked.lend(text))
    // Reading what was copied takes its time, in which somebody may type on or begin the next take.
    await modifiersReleased()
    const taken = Promise.any(loans.map((loan) => loan.taken(TAKEN_MS))).catch(() => false)
    const pressPaste = () => {
      // gvim takes what follows Pause for an order to an IDE: of a button the first byte, and the others for commands that
      // delete what stands there.
      if (hasButton) return !activity.now().isAfterPause && pressPasteButton(program)
      return terminalKeys ? press('Shift_L', 'Insert') : press('Control_L', 'v')
    }
    // A modifier that was held until now may have been that of Alt+Tab.
    const isPasting = frontProgram()?.window === program.window && pressPaste()
    // The program may still come for the text, and must not find what the user had copied before.
    if (isPasting && !(await taken))
      return { success: true, method: 'pasted', verified: false, awaited: text }
    await Promise.all(loans.map((loan) => loan.end()))
    if (!isPasting) return { success: false, error: 'FAILED' }
    const arrived = field && location !== undefined && (await arrival(field, location, text, before))
    return { success: true, method: 'pasted', ...arrived }
  }
}

/**
 * A program takes a pasted text into its field some moments after it has read it. Nothing is said of a field that has
 * made something else of the text, or can't be read.
 */
async function arrival(
  field: Field,
  location: number,
  text: string,
  before?: string,
): Promise<Pick<TextInsertionResult, 'range' | 'verified'>> {
  const range = { location, length: text.length }
  try {
    if (field.isSecret) return {}
    if (await soon(ARRIVAL_MS, () => field.again().shows(range, text, text))) return { range, verified: true }
    return field.again().glance() === before ? { verified: false } : {}
  } catch {
    return {}
  }
}

/** Says itself that it is plain: a bare text would take on the formatting of what it replaces. */
function plainHtml(text: string): string {
  const escaped = escapeHtml(text).replace(/\n/g, '<br>')
  return `<span style="font-weight:normal;font-style:normal;text-decoration:none">${escaped}</span>`
}
