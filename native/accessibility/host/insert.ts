// Puts text where the user is typing: by a direct call where the program has one, otherwise by pasting.

import type { TextInsertionResult, TextRange } from '../../../main/desktop/text/addon-types'
import { escapeHtml } from '../../../shared/text/html'
import { type Ends, spacesAround } from '../../../shared/text/spacing'
import type { InsertRequest, ReplaceRequest } from '../protocol'
import { harmlessInTerminal, hasTerminalKeys, pastesBesideSelection } from '../terminals'
import type { Activity } from './activity'
import { offers } from './element'
import { createField, type Field, isWholeCell } from './field'
import type { Focus, Focused } from './focus'
import { modifiersReleased, press } from './keys'
import type { Marks } from './marks'
import { frontProgram, type Program } from './program'
import type { Selection } from './selections'
import { isTerminalIn } from './terminal'
import { pause } from './time'

/** The user lets go of the talk key before the text is ready, but may be typing. */
const RELEASE_MS = 1500
const TAKEN_MS = 1500
const ARRIVAL_MS = 600
const SELECTION_MS = 150
const CELL_MS = 500
const UNDO_MS = 80

export interface Inserter {
  insert(request: InsertRequest): Promise<TextInsertionResult>
  replace(request: ReplaceRequest): Promise<TextInsertionResult>
}

interface PasteOptions {
  terminalKeys?: boolean
  resetFormatting?: boolean
  /** The text takes the place of another one. */
  isSelected?: boolean
}

interface Selections {
  clipboard: Selection
  /** What is marked with the mouse. */
  marked: Selection
}

interface LastText {
  programId: string
  /** What went in around it. */
  blanks: Ends
  text: string
  range?: TextRange
  /** When the text stood. */
  moment: ReturnType<Activity['now']>
}

const FAILED = { success: false, error: 'FAILED' } as const
const NO_FIELD = { success: false, error: 'NO_FOCUSED_FIELD' } as const
const NO_BLANKS: Ends = { before: '', after: '' }

export function createInserter(
  focus: Focus,
  selections: Selections,
  marks: Marks,
  activity: Activity,
): Inserter {
  let last: LastText | null = null

  async function insert({ text, undoFirst, resetFormatting }: InsertRequest): Promise<TextInsertionResult> {
    const program = frontProgram()
    if (!program) return NO_FIELD
    const result = await insertInto(program, text, undoFirst, resetFormatting)
    return { ...result, appBundleId: program.id }
  }

  function remember(
    programId: string,
    blanks: Ends,
    text: string,
    result: TextInsertionResult,
  ): TextInsertionResult {
    const known = withoutBlanks(result, blanks)
    if (result.success) last = { programId, blanks, text, range: known.range, moment: activity.now() }
    return known
  }

  /** Where the field doesn't tell, the last text stands before the next one unless the user has done something since. */
  function neighboursIn(program: Program, field: Field | null): Ends {
    if (field) return field.neighbours()
    const isAfterLast = last?.programId === program.id && !activity.since(last.moment)
    return { before: isAfterLast ? last!.text.slice(-1) : '', after: '' }
  }

  async function insertInto(
    program: Program,
    text: string,
    undoFirst: boolean,
    resetFormatting: boolean,
  ): Promise<TextInsertionResult> {
    const focused = focus.in(program)
    if (isTerminalIn(program, focused)) {
      // What is selected there was printed, and can't be taken back.
      if (!text) return FAILED
      const { before } = spacesAround(text, neighboursIn(program, toReadable(focused)))
      const pasted = await paste(null, before + harmlessInTerminal(text), { terminalKeys: true })
      return remember(program.id, { before, after: '' }, text, pasted)
    }
    if (focused && !mayTakeText(focused)) return NO_FIELD
    if (focused && isWholeCell(focused)) {
      // Pasted on the cell, a text would take the place of what it holds, and each line a cell of its own.
      const isOpen = text !== '' && (await openCell(program))
      return isOpen ? insertInto(program, text, undoFirst, resetFormatting) : NO_FIELD
    }

    const field = toField(focused)
    if (!text) return removeSelected(field)
    const terminalKeys = hasTerminalKeys(program.id)
    let target: TextRange | null = null
    let blanks: Ends | null = null
    // An undo in a program that the last text didn't go to would take back the user's own work. Where that text came
    // from another process, whoever asks for the undo knows.
    if (undoFirst && (last === null || last.programId === program.id)) {
      if (field && last) target = field.find(last.text, last.range)
      else if (!terminalKeys) {
        blanks = last?.blanks ?? null
        await undo()
      }
    }
    if (field && target) {
      blanks = NO_BLANKS
      if (!(await select(field, target)) && !field.takesText) await undo()
    }
    if (pastesBesideSelection(program.id) && marks.isFresh() && (await marks.textIn(program)))
      await removeSelected(field)
    const selected = field?.selectedBlanks() ?? null
    blanks ??= selected ?? spacesAround(text, neighboursIn(program, field))
    const result = await put(field, target, blanks.before + text + blanks.after, {
      terminalKeys,
      resetFormatting,
      isSelected: selected !== null,
    })
    return remember(program.id, blanks, text, result)
  }

  /** Begins to write in a cell, behind what it holds. */
  async function openCell(program: Program): Promise<boolean> {
    if (!(await modifiersReleased(RELEASE_MS)) || !press(null, 'F2')) return false
    return soon(CELL_MS, () => {
      const focused = focus.in(program)
      return focused !== null && !isWholeCell(focused)
    })
  }

  async function removeSelected(field: Field | null): Promise<TextInsertionResult> {
    if (field?.target().length === 0) return { success: false, error: 'NO_SELECTION' }
    const isGone = field?.takesText
      ? field.replace(null, '') !== null
      : (await modifiersReleased(RELEASE_MS)) && press(null, 'BackSpace')
    return isGone ? { success: true, method: 'removed', verified: true } : FAILED
  }

  async function replace(request: ReplaceRequest): Promise<TextInsertionResult> {
    const { appBundleId, range, text, expectedPrefix, expectedSuffix } = request
    const program = frontProgram()
    const field = program?.id === appBundleId ? toField(focus.in(program)) : null
    if (!field?.shows(range, expectedPrefix, expectedSuffix)) return { ...FAILED, appBundleId }
    const isSelected = await select(field, range)
    if (!isSelected && !field.takesText) return { ...FAILED, appBundleId }
    const result = await put(field, range, text, { isSelected })
    return { ...remember(appBundleId, NO_BLANKS, text, result), appBundleId }
  }

  async function put(
    field: Field | null,
    target: TextRange | null,
    text: string,
    options: PasteOptions,
  ): Promise<TextInsertionResult> {
    const fitted = field?.fitted(text) ?? text
    // What is pasted over a text takes one undo to bring that back; a direct call would delete first, and take two.
    const pasted = field?.takesText && !options.isSelected ? FAILED : await paste(field, fitted, options)
    if (pasted.success || !field?.takesText) return pasted
    const done = field.replace(target, fitted)
    return done ? { success: true, method: 'inserted', ...done } : FAILED
  }

  async function paste(
    field: Field | null,
    text: string,
    { terminalKeys, resetFormatting }: PasteOptions,
  ): Promise<TextInsertionResult> {
    if (!(await modifiersReleased(RELEASE_MS))) return FAILED
    const location = field?.target().location
    const before = field?.glance()
    const loans = [await selections.clipboard.lend(text, resetFormatting ? plainHtml(text) : undefined)]
    // Which of the two a terminal pastes with this shortcut differs between them.
    if (terminalKeys) loans.push(await selections.marked.lend(text))
    const taken = Promise.any(loans.map((loan) => loan.taken(TAKEN_MS))).catch(() => false)
    const pressed = terminalKeys ? press('Shift_L', 'Insert') : press('Control_L', 'v')
    // The program may still come for the text, and must not find what the user had copied before.
    if (pressed && !(await taken)) return { success: true, method: 'pasted', verified: false, awaited: text }
    await Promise.all(loans.map((loan) => loan.end()))
    if (!pressed) return FAILED
    const arrived = field && location !== undefined && (await arrival(field, location, text, before))
    return { success: true, method: 'pasted', ...arrived }
  }

  return { insert, replace }
}

/** The range is that of the text itself: a later text that takes its place must leave the blanks standing. */
function withoutBlanks(result: TextInsertionResult, { before, after }: Ends): TextInsertionResult {
  if (!result.range) return result
  const { location, length } = result.range
  const range = { location: location + before.length, length: length - before.length - after.length }
  return { ...result, range }
}

async function undo(): Promise<void> {
  if ((await modifiersReleased(RELEASE_MS)) && press('Control_L', 'z')) await pause(UNDO_MS)
}

async function select(field: Field, range: TextRange): Promise<boolean> {
  field.select(range)
  return soon(SELECTION_MS, () => {
    const { location, length } = field.target()
    return location === range.location && length === range.length
  })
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

async function soon(ms: number, isSo: () => boolean): Promise<boolean> {
  for (let waited = 0; waited < ms; waited += 15) {
    if (isSo()) return true
    await pause(15)
  }
  return false
}

function toReadable(focused: Focused | null): Field | null {
  return focused && offers(focused.element, 'Text') ? createField(focused) : null
}

function toField(focused: Focused | null): Field | null {
  return focused?.isEditable ? toReadable(focused) : null
}

/** Programs that show little of themselves report the focus on something larger than the field. */
const VAGUE = new Set([
  'application',
  'canvas',
  'drawing area',
  'embedded',
  'filler',
  'frame',
  'layered pane',
  'panel',
  'root pane',
  'scroll pane',
  'table cell',
  'unknown',
  'window',
])

function mayTakeText({ element, role, isEditable }: Focused): boolean {
  return isEditable || VAGUE.has(role) || (role === 'document web' && element.get_child_count() === 0)
}

/** Says itself that it is plain: a bare text would take on the formatting of what it replaces. */
function plainHtml(text: string): string {
  const escaped = escapeHtml(text).replace(/\n/g, '<br>')
  return `<span style="font-weight:normal;font-style:normal;text-decoration:none">${escaped}</span>`
}
