// What is selected in a word processor, which shows each paragraph as an element of its own.

import type { Ends } from '../../shared/text/spacing'

export interface Paragraph {
  /** What is selected of it, with what stands beside that; empty where only an end of the selection lies. */
  selected(): Selected | null
  previous(): Paragraph | null
  next(): Paragraph | null
}

export interface Selected extends Ends {
  text: string
}

/** Reading more of them would hold up all else. */
const MOST = 500

function selectedFrom(first: Paragraph | null, way: 'previous' | 'next'): Selected[] {
  const parts: Selected[] = []
  for (let paragraph = first; paragraph; paragraph = paragraph[way]()) {
    const part = paragraph.selected()
    if (!part) break
    parts.push(part)
    if (parts.length > MOST) throw new Error('Too much is selected')
  }
  return parts
}

/** All that is selected, if that is more than a part of this paragraph. */
export function selectedAcross(paragraph: Paragraph): Selected | null {
  const own = paragraph.selected()
  if (!own) return null
  const before = selectedFrom(paragraph.previous(), 'previous').reverse()
  const parts = [...before, own, ...selectedFrom(paragraph.next(), 'next')]
  if (parts.length === 1) return null
  return {
    text: parts.map(({ text }) => text).join('\n'),
    before: parts[0]!.before,
    after: parts.at(-1)!.after,
  }
}
