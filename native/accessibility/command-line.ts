import type { TextInsertionResult } from '../../main/desktop/text/addon-types'
import type { ReplaceRequest } from './protocol'

export const USAGE =
  'Usage: axinsert [--selected-text] [--undo-first] [--replace-range <location> <length> --expected-bundle-id <bundleId> --expected-prefix <prefix> --expected-suffix <suffix>] <text>'

export type Command =
  | { operation: 'read-selection' }
  | { operation: 'insert'; text: string; undoFirst: boolean }
  | ({ operation: 'replace' } & ReplaceRequest)

/** Without a message the usage says it all. */
interface UsageError {
  usageError: string | null
}

export function parseArguments(given: string[]): Command | UsageError {
  const left = [...given]
  const expected = { '--expected-bundle-id': '', '--expected-prefix': '', '--expected-suffix': '' }
  let range: ReplaceRequest['range'] | null = null
  let readsSelection = false
  let undoFirst = false

  while (left[0]?.startsWith('--')) {
    const flag = left.shift()!
    if (flag === '--selected-text') readsSelection = true
    else if (flag === '--undo-first') undoFirst = true
    else if (flag === '--replace-range') {
      const numbers = left.splice(0, 2)
      if (numbers.length < 2 || !numbers.every((number) => /^\d+$/.test(number))) return { usageError: null }
      range = { location: Number(numbers[0]), length: Number(numbers[1]) }
    } else if (flag in expected) {
      const value = left.shift()
      if (value === undefined) return { usageError: `Missing value for ${flag}` }
      expected[flag as keyof typeof expected] = value
    } else return { usageError: `Unknown flag: ${flag}` }
  }

  const text = left.join(' ')
  if (readsSelection)
    return text
      ? { usageError: 'Unexpected text argument with --selected-text' }
      : { operation: 'read-selection' }
  if (!text) return { usageError: null }
  if (!range) return { operation: 'insert', text, undoFirst }
  return {
    operation: 'replace',
    text,
    range,
    appBundleId: expected['--expected-bundle-id'],
    expectedPrefix: expected['--expected-prefix'],
    expectedSuffix: expected['--expected-suffix'],
  }
}

export function toOutput(command: Command, result: TextInsertionResult) {
  const { appBundleId, verified, range, text } = result
  if (command.operation === 'read-selection')
    return { status: result.success ? 'SELECTED_TEXT' : (result.error ?? 'FAILED'), appBundleId, text }
  const status = result.success ? (result.method ?? 'inserted') : (result.error ?? 'FAILED')
  return { status, appBundleId, verified, range }
}
