// Puts text where the user is typing: by a direct call where the program has one, otherwise by pasting.

import type { TextInsertionResult, TextRange } from '../../../main/desktop/text/addon-types'
import type { InsertRequest, ReplaceRequest } from '../protocol'
import { harmlessInTerminal, hasTerminalKeys, isTerminal } from '../terminals'
import { attribute, type Element, has, offers } from './element'
import { createField, type Field } from './field'
import type { Focus } from './focus'
import { modifiersReleased, press } from './keys'
import { frontProgram, type Program } from './program'
import type { Selection } from './selections'
import { pause } from './time'

/** The user lets go of the talk key before the text is ready, but may be typing. */
const RELEASE_MS = 1500
const TAKEN_MS = 1500
const ARRIVAL_MS = 600
const UNDO_MS = 80

export interface Inserter {
  insert(request: InsertRequest): Promise<TextInsertionResult>
  replace(request: ReplaceRequest): Promise<TextInsertionResult>
}

interface PasteOptions {
  terminalKeys?: boolean
  resetFormatting?: boolean
}

interface Selections {
  clipboard: Selection
  /** What is marked with the mouse. */
  marked: Selection
}

const FAILED = { success: false, error: 'FAILED' } as const

export function createInserter(focus: Focus, selections: Selections): Inserter {
  let last: { programId: string; text: string; range?: TextRange } | null = null

  async function insert({ text, undoFirst, resetFormatting }: InsertRequest): Promise<TextInsertionResult> {
    const program = frontProgram()
    if (!program) return { success: false, error: 'NO_FOCUSED_FIELD' }
    const result = await insertInto(program, text, undoFirst, resetFormatting)
    if (result.success) last = { programId: program.id, text, range: result.range }
    return { ...result, appBundleId: program.id }
  }

  async function insertInto(
    program: Program,
    text: string,
    undoFirst: boolean,
    resetFormatting: boolean,
  ): Promise<TextInsertionResult> {
    const element = focus.in(program)
    if (isTerminal(program.id) || (element && isTerminalElement(element)))
      return paste(null, harmlessInTerminal(text), { terminalKeys: true })
    if (element && !has(element, 'EDITABLE')) return { success: false, error: 'NO_FOCUSED_FIELD' }

    const field = element && offers(element, 'Text') ? createField(element) : null
    const terminalKeys = hasTerminalKeys(program.id)
    let target: TextRange | null = null
    // An undo in a program that the last text didn't go to would take back the user's own work.
    if (undoFirst && last?.programId === program.id) {
      if (field) target = field.find(last.text, last.range)
      else if (!terminalKeys) await undo()
    }
    return put(field, target, text, { terminalKeys, resetFormatting })
  }

  async function replace(request: ReplaceRequest): Promise<TextInsertionResult> {
    const { appBundleId, range, text, expectedPrefix, expectedSuffix } = request
    const program = frontProgram()
    const element = program?.id === appBundleId ? focus.in(program) : null
    if (!element || !has(element, 'EDITABLE') || !offers(element, 'Text')) return { ...FAILED, appBundleId }
    const field = createField(element)
    const standing = field.read(range)
    const untouched =
      standing.length === range.length &&
      standing.startsWith(expectedPrefix) &&
      standing.endsWith(expectedSuffix)
    if (!untouched) return { ...FAILED, appBundleId }
    const result = await put(field, range, text, {})
    if (result.success) last = { programId: appBundleId, text, range: result.range }
    return { ...result, appBundleId }
  }

  async function put(
    field: Field | null,
    target: TextRange | null,
    text: string,
    options: PasteOptions,
  ): Promise<TextInsertionResult> {
    if (!field?.takesText) {
      if (target) field?.select(target)
      return paste(field, text, options)
    }
    const done = field.replace(target, text)
    return done ? { success: true, method: 'inserted', ...done } : FAILED
  }

  async function paste(
    field: Field | null,
    text: string,
    { terminalKeys, resetFormatting }: PasteOptions,
  ): Promise<TextInsertionResult> {
    if (!(await modifiersReleased(RELEASE_MS))) return FAILED
    const location = field?.target().location
    const loans = [await selections.clipboard.lend(text, resetFormatting ? plainHtml(text) : undefined)]
    // Which of the two a terminal pastes with this shortcut differs between them.
    if (terminalKeys) loans.push(await selections.marked.lend(text))
    try {
      const taken = Promise.any(loans.map((loan) => loan.taken(TAKEN_MS))).catch(() => false)
      if (!(terminalKeys ? press('Shift_L', 'Insert') : press('Control_L', 'v'))) return FAILED
      if (!(await taken)) return { success: true, method: 'pasted', verified: false }
    } finally {
      await Promise.all(loans.map((loan) => loan.end()))
    }
    const range = field && location !== undefined ? await arrival(field, location, text) : undefined
    return { success: true, method: 'pasted', verified: true, range }
  }

  return { insert, replace }
}

async function undo(): Promise<void> {
  if ((await modifiersReleased(RELEASE_MS)) && press('Control_L', 'z')) await pause(UNDO_MS)
}

/** A program takes a pasted text into its field some moments after it has read it. */
async function arrival(field: Field, location: number, text: string): Promise<TextRange | undefined> {
  if (field.isSecret) return undefined
  const range = { location, length: text.length }
  for (let waited = 0; waited < ARRIVAL_MS; waited += 20) {
    if (field.read(range) === text) return range
    await pause(20)
  }
  return undefined
}

/** The terminal inside a web-based editor is a text field of the page to everybody else. */
function isTerminalElement(element: Element): boolean {
  return element.get_role_name() === 'terminal' || !!attribute(element, 'class')?.includes('xterm-helper')
}

/** Says itself that it is plain: a bare text would take on the formatting of what it replaces. */
function plainHtml(text: string): string {
  const escaped = text.replace(/&/g, '&amp;').replace(/</g, '&lt;').replace(/\n/g, '<br>')
  return `<span style="font-weight:normal;font-style:normal;text-decoration:none">${escaped}</span>`
}
