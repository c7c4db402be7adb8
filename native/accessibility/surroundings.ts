// What is worth telling of the elements around a focused field: the list that it belongs to, and other texts.

import type { ScreenContext, ScreenContextNode } from '../../main/ipc/schemas'
import { isControl } from './roles'

export interface Scanned {
  role: string
  /** What the element itself says; the parts of a text that are elements of their own are in it. */
  text: string
  isFocused: boolean
  children: Scanned[]
}

export const COLLECTION_ROLES = new Set(['AXList', 'AXTable', 'AXOutline'])
const ROWS_OF_A_LIST = 2

type Content = NonNullable<ScreenContext['content']>

export interface Surroundings {
  content: Content | null
  nearbyElements: ScreenContextNode[]
}

/** `path` leads from the focused element outwards. */
export function describeSurroundings(
  path: Scanned[],
  limits: { maxContentItems: number; maxTextLength: number },
): Surroundings {
  const list = nearestList(path)
  const root = path.at(-1)
  return {
    content: list && {
      role: list.role,
      ...(list.text && { label: list.text }),
      source: 'visible',
      items: rowsOf(list, limits),
    },
    nearbyElements: root ? listElements(root, list).filter(({ text, focused }) => text || focused) : [],
  }
}

function nearestList(path: Scanned[]): Scanned | null {
  for (const ancestor of path) {
    const lists = all(ancestor).filter(
      (element) =>
        COLLECTION_ROLES.has(element.role) && element.children.filter(wholeText).length >= ROWS_OF_A_LIST,
    )
    const longest = lists.sort((a, b) => b.children.length - a.children.length)[0]
    if (longest) return longest
  }
  return null
}

function rowsOf(
  list: Scanned,
  { maxContentItems, maxTextLength }: { maxContentItems: number; maxTextLength: number },
): ScreenContextNode[] {
  const rows = list.children.map((row) => ({
    depth: 1,
    role: row.role,
    text: wholeText(row).slice(0, maxTextLength),
    ...(all(row).some((element) => element.isFocused) && { focused: true }),
  }))
  // Those nearest to the caret; the latest ones when it stands outside, as below a conversation.
  const caret = rows.findIndex((row) => row.focused)
  const end = caret < 0 ? rows.length : Math.min(rows.length, caret + Math.ceil(maxContentItems / 2))
  return rows.slice(Math.max(0, end - maxContentItems), end)
}

/** An element and all below it, in the order of the window. */
export function listElements(
  element: Scanned,
  except: Scanned | null = null,
  depth = 0,
): ScreenContextNode[] {
  if (element === except) return []
  const { role, text, isFocused, children } = element
  return [
    { depth, role, text, ...(isFocused && { focused: true }) },
    ...children.flatMap((child) => listElements(child, except, depth + 1)),
  ]
}

/** A row often says nothing itself and holds a name, a time and a message. */
function wholeText(element: Scanned): string {
  if (isControl(element.role)) return ''
  const parts = element.children.map(wholeText).filter((part) => part && !element.text.includes(part))
  return [element.text, ...parts].filter(Boolean).join(' ')
}

function all(element: Scanned): Scanned[] {
  return [element, ...element.children.flatMap(all)]
}
