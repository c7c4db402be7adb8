// Puts text where the user is typing: by a direct call where the program has one, otherwise by pasting.

import type { TextInsertionResult, TextRange } from '../../../main/desktop/text/addon-types'
import { escapeHtml } from '../../../shared/text/html'
import { needsSpace } from '../../../shared/text/spacing'
import type { InsertRequest, ReplaceRequest } from '../protocol'
import { harmlessInTerminal, hasTerminalKeys } from '../terminals'
import { watchActivity } from './activity'
import { offers } from './element'
import { createField, type Field } from './field'
import type { Focus, Focused } from './focus'
import { modifiersReleased, press } from './keys'
import { frontProgram, type Program } from './program'
import type { Selection } from './selections'
import { isTerminalIn } from './terminal'
import { pause } from './time'

/** The user lets go of the talk key before the text is ready, but may be typing. */
const RELEASE_MS = 1500
const TAKEN_MS = 1500
const ARRIVAL_MS = 600
const SELECTION_MS = 150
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

interface LastText {
  programId: string
  /** The space between it and the text before it, if it needed one. */
  gap: string
  text: string
  range?: TextRange
  /** Of the user, when the text stood. */
  activity: string
}

const FAILED = { success: false, error: 'FAILED' } as const

export function createInserter(focus: Focus, selections: Selections): Inserter {
  const activity = watchActivity()
  let last: LastText | null = null

  async function insert({ text, undoFirst, resetFormatting }: InsertRequest): Promise<TextInsertionResult> {
    const program = frontProgram()
    if (!program) return { success: false, error: 'NO_FOCUSED_FIELD' }
    const result = await insertInto(program, text, undoFirst, resetFormatting)
    return { ...result, appBundleId: program.id }
  }

  function remember(
    programId: string,
    gap: string,
    text: string,
    result: TextInsertionResult,
    after = '',
  ): TextInsertionResult {
    const known = withoutBlanks(result, gap.length, after.length)
    if (result.success) last = { programId, gap, text, range: known.range, activity: activity() }
    return known
  }

  function gapBefore(text: string, program: Program, field: Field | null): string {
    const isAfterLast = last?.programId === program.id && last.activity === activity()
    const before = field ? field.characterBefore() : isAfterLast ? last!.text.slice(-1) : ''
    return needsSpace(before, text) ? ' ' : ''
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
      const gap = gapBefore(text, program, toReadable(focused))
      const line = gap + harmlessInTerminal(text)
      return remember(program.id, gap, text, await paste(null, line, { terminalKeys: true }))
    }
    if (focused && !mayTakeText(focused)) return { success: false, error: 'NO_FOCUSED_FIELD' }

    const field = toField(focused)
    if (!text) return removeSelected(field)
    const terminalKeys = hasTerminalKeys(program.id)
    let target: TextRange | null = null
    let gap: string | null = null
    // An undo in a program that the last text didn't go to would take back the user's own work. Where that text came
    // from another process, whoever asks for the undo knows.
    if (undoFirst && (last === null || last.programId === program.id)) {
      if (field && last) target = field.find(last.text, last.range)
      else if (!terminalKeys) {
        gap = last?.gap ?? null
        await undo()
      }
    }
    if (field && target && !field.takesText && !(await select(field, target))) await undo()
    const { before = '', after = '' } = (!target && field?.selectedBlanks()) || {}
    gap ??= target ? '' : before + gapBefore(text, program, field)
    const result = await put(field, target, gap + text + after, { terminalKeys, resetFormatting })
    return remember(program.id, gap, text, result, after)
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
    if (!field.takesText && !(await select(field, range))) return { ...FAILED, appBundleId }
    const result = await put(field, range, text, {})
    return { ...remember(appBundleId, '', text, result), appBundleId }
  }

  async function put(
    field: Field | null,
    target: TextRange | null,
    text: string,
    options: PasteOptions,
  ): Promise<TextInsertionResult> {
    const fitted = field?.fitted(text) ?? text
    if (!field?.takesText) return paste(field, fitted, options)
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
    const loans = [await selections.clipboard.lend(text, resetFormatting ? plainHtml(text) : undefined)]
    // Which of the two a terminal pastes with this shortcut differs between them.
    if (terminalKeys) loans.push(await selections.marked.lend(text))
    const taken = Promise.any(loans.map((loan) => loan.taken(TAKEN_MS))).catch(() => false)
    const pressed = terminalKeys ? press('Shift_L', 'Insert') : press('Control_L', 'v')
    // The program may still come for the text, and must not find what the user had copied before.
    if (pressed && !(await taken)) return { success: true, method: 'pasted', verified: false, awaited: text }
    await Promise.all(loans.map((loan) => loan.end()))
    if (!pressed) return FAILED
    const range = field && location !== undefined ? await arrival(field, location, text) : undefined
    return { success: true, method: 'pasted', verified: true, range }
  }

  return { insert, replace }
}

/** The range is that of the text itself: a later text that takes its place must leave the blanks standing. */
function withoutBlanks(result: TextInsertionResult, before: number, after: number): TextInsertionResult {
  if (!result.range) return result
  const { location, length } = result.range
  return { ...result, range: { location: location + before, length: length - before - after } }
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

/** A program takes a pasted text into its field some moments after it has read it. */
async function arrival(field: Field, location: number, text: string): Promise<TextRange | undefined> {
  const range = { location, length: text.length }
  const arrived = !field.isSecret && (await soon(ARRIVAL_MS, () => field.shows(range, text, text)))
  return arrived ? range : undefined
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
