import { isTerminal } from '../terminals'
import { attribute, NATIVE_TOOLKITS } from './element'
import type { Focused } from './focus'
import type { Program } from './program'

/** Where a line break runs the line. */
export function isTerminalIn(program: Program, focused: Focused | null): boolean {
  if (isTerminal(program.id)) return true
  if (!focused) return false
  if (focused.role === 'terminal') return true
  // The terminal inside a web-based editor is a text field of the page to everybody else.
  const isOfPage = focused.isEditable && !NATIVE_TOOLKITS.has(focused.toolkit)
  return isOfPage && !!attribute(focused.element, 'class')?.includes('xterm-helper')
}
