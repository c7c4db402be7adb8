// Words what the user is looking at for the model that shapes their text, within a fixed size.

import { countWords } from '../../../shared/credits/balance'
import type { ScreenContext } from '../../ipc/schemas'
import { withoutHalves } from './accessibility'
import { clean, dedupeKey, type Row, type Seen, usefulRows } from './screen-context-rows'

const MAX_TOTAL_WORDS = 300
const MAX_TOTAL_CHARS = 3000
const MAX_CONTENT_ROWS = 20
const MAX_NEARBY_ROWS = 20
const MAX_FOCUSED_VALUE_CHARS = 600
const CONTENT_ROWS_CONSIDERED_ENOUGH = 12

interface Block {
  label: string
  /** By importance. */
  rows: Row[]
}

export function formatScreenContextForPrompt(context: ScreenContext | null | undefined): string {
  if (!context?.success || context.quality === 'none') return ''
  const seen: Seen = { keys: new Set(), containers: [] }
  const header = describeField(context, seen)
  const blocks = describeSurroundings(context, seen)
  if (blocks.length === 0 && header.length <= 2) return ''
  const prompt = [...header, ...fillBudget(blocks, header)].join('\n')
  return countWords(prompt) > MAX_TOTAL_WORDS || prompt.length > MAX_TOTAL_CHARS
    ? clipLinesToBudget(prompt)
    : prompt
}

function describeField({ application, window, focusedElement }: ScreenContext, seen: Seen): string[] {
  const lines: string[] = []
  function say(label: string, text: string): void {
    if (!text) return
    lines.push(`${label}: ${text}`)
    seen.keys.add(dedupeKey(text))
  }
  const app = clean(application?.name, 120)
  const title = clean(window?.title, 200)
  say('App', app)
  if (title.toLowerCase() !== app.toLowerCase()) say('Window', title)
  if (focusedElement?.editable) {
    const { title, description, placeholder, roleDescription, role, value } = focusedElement
    const names = [title, description, placeholder, roleDescription, role].map((name) => clean(name, 160))
    say('Typing into', names.find(Boolean) ?? '')
    say('Text already in the field', clean(value, MAX_FOCUSED_VALUE_CHARS))
  }
  return lines
}

function describeSurroundings({ content, nearbyElements = [] }: ScreenContext, seen: Seen): Block[] {
  const blocks: Block[] = []
  const rows = usefulRows(content?.items ?? [], MAX_CONTENT_ROWS, seen, 'rows')
  seen.containers = rows.map((row) => dedupeKey(row.text))
  if (rows.length > 0) {
    const label = clean(content?.label, 120)
    blocks.push({ label: label ? `On screen (${label}):` : 'On screen:', rows })
  }
  if (rows.length < CONTENT_ROWS_CONSIDERED_ENOUGH) {
    const nearby = usefulRows(nearbyElements, MAX_NEARBY_ROWS, seen, 'fragments')
    if (nearby.length > 0)
      blocks.push({ label: blocks.length > 0 ? 'Also visible:' : 'On screen:', rows: nearby })
  }
  return blocks
}

/** The lines of the blocks that there is room for below the header. */
function fillBudget(blocks: Block[], header: string[]): string[] {
  let words = MAX_TOTAL_WORDS - countWords(header.join(' '))
  let chars = MAX_TOTAL_CHARS - header.join('\n').length
  const lines: string[] = []

  for (const { label, rows } of blocks) {
    const kept: Row[] = []
    const keep = (row: Row): boolean => {
      const isFirst = kept.length === 0
      const rowWords = countWords(row.text) + 1 + (isFirst ? countWords(label) : 0)
      const rowChars = row.text.length + 3 + (isFirst ? label.length + 1 : 0)
      if (rowWords > words || rowChars > chars) return false
      words -= rowWords
      chars -= rowChars
      kept.push(row)
      return true
    }
    for (const row of rows) {
      if (keep(row)) continue
      const wordsLeft = words - countWords(label)
      const charsLeft = chars - label.length - 1
      // Better the beginning of the most important row than no row at all.
      if (kept.length === 0 && lines.length === 0 && wordsLeft > 1 && charsLeft > 3)
        keep({ ...row, text: clipToWords(row.text, wordsLeft - 1, charsLeft - 3) })
      break
    }
    if (kept.length === 0) continue
    kept.sort((a, b) => a.position - b.position)
    lines.push(label, ...kept.map((row) => `- ${row.text}`))
  }
  return lines
}

function clipToWords(text: string, words: number, chars: number): string {
  const first = text.split(/\s+/).slice(0, Math.max(words, 1)).join(' ')
  const clipped = withoutHalves(first.slice(0, Math.max(chars - 1, 1)))
  return clipped.length < text.length ? `${clipped}…` : clipped
}

function clipLinesToBudget(text: string): string {
  let copied = ''
  let words = 0
  for (const piece of text.split(/(\s+)/)) {
    if (piece.trim()) {
      if (words === MAX_TOTAL_WORDS || copied.length + piece.length >= MAX_TOTAL_CHARS)
        return `${copied.trimEnd()}…`
      words++
    }
    copied += piece
  }
  return copied
}
