// Reads the elements around the focused one, the nearest first, until there is enough or the time is up.

import GLib from 'gi://GLib'
import { isPageBehind } from '../../../gjs/accessibility/page'
import { clearUpAfter } from '../../../gjs/program/memory'
import { isControl, roleName } from '../roles'
import { COLLECTION_ROLES, type Scanned } from '../surroundings'
import { type Element, EMBEDDED, nameOf, offers, PASSWORD, textOf } from './element'
import type { Focused } from './focus'
import { pause } from './time'

interface ScanLimits {
  ancestorClimb: number
  maxDepth: number
  maxNodes: number
  maxTextLength: number
  maxTotalChars: number
  maxContentItems: number
  budgetMs: number
}

interface Scan {
  /** From the focused element outwards; each holds the one before it. */
  path: Scanned[]
  nodesVisited: number
  truncated: boolean
}

/** Other requests get their turn this often. */
const SLICE_US = 8000
/** The bytes that a look at one element leaves behind: in a take there can be a thousand of them. */
const WASTE_OF_A_NODE = 1000
const TEXT_ROLES = new Set([
  'AXTextArea',
  'AXTextField',
  'AXStaticText',
  'AXHeading',
  'AXLink',
  'AXCell',
  'AXRow',
  'AXGroup',
])

/** The program's own furniture, which tells nothing of what the user is at. */
const FURNITURE = new Set(['menu bar', 'page tab list', 'scroll bar', 'separator', 'status bar', 'tool bar'])

/** `mayAsk` resolves when the program can answer again: a text may be on its way into it. */
export async function scanAround(
  focused: Focused,
  limits: ScanLimits,
  mayAsk: () => Promise<unknown>,
): Promise<Scan> {
  const end = GLib.get_monotonic_time() + limits.budgetMs * 1000
  let nextPause = 0
  let nodesVisited = 0
  let chars = 0

  const isOver = (): boolean =>
    nodesVisited >= limits.maxNodes || chars >= limits.maxTotalChars || GLib.get_monotonic_time() > end

  async function look(element: Element, isFocused = false): Promise<Scanned & { isWhole: boolean }> {
    if (GLib.get_monotonic_time() > nextPause) {
      await pause(0)
      await mayAsk()
      nextPause = GLib.get_monotonic_time() + SLICE_US
    }
    nodesVisited++
    clearUpAfter(WASTE_OF_A_NODE)
    const kind: string = element.get_role_name()
    const role = roleName(kind)
    const name = nameOf(element, focused.toolkit)
    // The text of the focused field is told by itself, and not among its surroundings.
    const readable = !isFocused && !name && TEXT_ROLES.has(role) && kind !== PASSWORD
    const said = readable && offers(element, 'Text') ? textOf(element) : name
    const text = said.replaceAll(EMBEDDED, ' ').trim().slice(0, limits.maxTextLength)
    chars += text.length
    const isWhole = isControl(role) || (TEXT_ROLES.has(role) && !!text && !said.includes(EMBEDDED))
    return { role, text, isFocused, children: [], isWhole }
  }

  async function visit(element: Element, depth: number, fromEnd: boolean): Promise<Scanned | null> {
    if (FURNITURE.has(element.get_role_name()) || isPageBehind(element)) return null
    const { isWhole, ...scanned } = await look(element)
    if (isWhole || depth >= limits.maxDepth) return scanned
    const count = element.get_child_count()
    const wanted = COLLECTION_ROLES.has(scanned.role) ? Math.min(count, limits.maxContentItems) : count
    for (let at = 0; at < wanted && !isOver(); at++) {
      const child = element.get_child_at_index(fromEnd ? count - 1 - at : at)
      const found = child && (await visit(child, depth + 1, fromEnd))
      if (found) scanned.children.push(found)
    }
    if (fromEnd) scanned.children.reverse()
    return scanned
  }

  async function visitAt(parent: Element, place: number, fromEnd: boolean): Promise<Scanned | null> {
    const child = parent.get_child_at_index(place)
    return child && visit(child, 0, fromEnd)
  }

  const path: Scanned[] = [await look(focused.element, true)]
  let inner = focused.element
  while (path.length <= limits.ancestorClimb && !isOver()) {
    const outer = inner.get_parent()
    if (!outer || outer.get_role_name() === 'application') break
    const scanned: Scanned = await look(outer)
    scanned.children = [path.at(-1)!]
    const place = inner.get_index_in_parent()
    const count = outer.get_child_count()
    for (let away = 1; away <= limits.maxContentItems && !isOver(); away++) {
      const hasBefore = place >= away
      const hasAfter = place + away < count
      if (!hasBefore && !hasAfter) break
      const before = hasBefore && (await visitAt(outer, place - away, true))
      const after = hasAfter && (await visitAt(outer, place + away, false))
      if (before) scanned.children.unshift(before)
      if (after) scanned.children.push(after)
    }
    path.push(scanned)
    inner = outer
  }
  return { path, nodesVisited, truncated: isOver() }
}
