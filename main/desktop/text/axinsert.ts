// Runs the command-line inserter, which stands in for the accessibility module in a checkout that has none.

import { execFile } from 'node:child_process'
import { join } from 'node:path'
import type { ReplaceTextContext, TextErrorWord, TextInsertionResult } from './addon-types'

/**
 * Limits how long the caller waits, not how long the program runs: the timer only settles the
 * promise.
 */
const INSERT_TIMEOUT_MS = 15_000

/**
 * Each variant becomes its own argument list in `toArguments`, and `read-selection` is the only
 * one without a text.
 */
export type AxinsertCommand =
  | { operation: 'insert'; text: string; undoFirst: boolean }
  | ({ operation: 'replace'; text: string } & ReplaceTextContext)
  | { operation: 'read-selection' }

const FAILED = { success: false, error: 'FAILED' } as const
/**
 * Words passed on from a failed run as they are; any other output of a failed insertion or
 * replacement becomes `FAILED`.
 */
const KNOWN_ERRORS: TextErrorWord[] = ['NO_ACCESSIBILITY', 'NO_FOCUSED_FIELD']

export function createAxinsert(appPath: string) {
  // A packed archive keeps its programs beside it: nothing can be started from inside.
  const program = join(appPath.replace(/\.asar$/, '.asar.unpacked'), 'resources/scripts/axinsert')

  return function runAxinsert(command: AxinsertCommand): Promise<TextInsertionResult> {
    // The program would take such a text for one of its options.
    if (command.operation !== 'read-selection' && command.text.startsWith('--'))
      return Promise.resolve(FAILED)
    return new Promise((resolve) => {
      // Whichever comes first decides the result: once this has resolved the promise, a late
      // answer from the program changes nothing.
      const late = setTimeout(() => resolve(FAILED), INSERT_TIMEOUT_MS)
      // The output is parsed even after an error, because a failing run names its reason there.
      execFile(program, toArguments(command), { encoding: 'utf8' }, (error, output) => {
        clearTimeout(late)
        resolve(
          command.operation === 'read-selection'
            ? normalizeSelectionResult(!error, output)
            : normalizeAxinsertResult(!error, output),
        )
      })
    })
  }
}

/**
 * Options come first and the text last. No shell is involved, so quotes and line breaks in the
 * text need no escaping. Inserting "Hi" with `undoFirst` gives `['--undo-first', 'Hi']`.
 */
export function toArguments(command: AxinsertCommand): string[] {
  if (command.operation === 'read-selection') return ['--selected-text']
  if (command.operation === 'insert') return [...(command.undoFirst ? ['--undo-first'] : []), command.text]
  const { range, appBundleId, expectedPrefix, expectedSuffix, text } = command
  return [
    '--replace-range',
    String(range.location),
    String(range.length),
    '--expected-bundle-id',
    appBundleId,
    '--expected-prefix',
    expectedPrefix,
    '--expected-suffix',
    expectedSuffix,
    text,
  ]
}

interface Output extends Pick<TextInsertionResult, 'appBundleId' | 'verified' | 'range' | 'text'> {
  status: string
}

/**
 * Accepts a bare word or a JSON object: `NO_FOCUSED_FIELD` and a line break give just that status.
 * Fields of the wrong type are dropped one by one, so one bad field doesn't cost the others.
 */
function parse(output: string): Output {
  const status = output.trim()
  if (!status.startsWith('{')) return { status }
  try {
    const fields = JSON.parse(status)
    // A range that is missing or null yields two undefined values here, and a range with only one
    // number is left out below.
    const { location, length } = fields.range ?? {}
    return {
      status: typeof fields.status === 'string' ? fields.status : status,
      appBundleId: typeof fields.appBundleId === 'string' ? fields.appBundleId : undefined,
      verified: typeof fields.verified === 'boolean' ? fields.verified : undefined,
      range: typeof location === 'number' && typeof length === 'number' ? { location, length } : undefined,
      text: typeof fields.text === 'string' ? fields.text : undefined,
    }
  } catch {
    // Broken JSON becomes the status as it stands, which matches no known word and so ends as
    // `FAILED` when the run failed.
    return { status }
  }
}

const toError = (status: string, known: TextErrorWord[]): TextErrorWord =>
  known.find((word) => word === status) ?? 'FAILED'

/**
 * On success the status is handed on as `method`; on failure the same word is looked up as an
 * error instead.
 */
export function normalizeAxinsertResult(succeeded: boolean, output: string): TextInsertionResult {
  const { status, appBundleId, verified, range } = parse(output)
  return succeeded
    ? { success: true, method: status, appBundleId, verified, range }
    : { success: false, error: toError(status, KNOWN_ERRORS), appBundleId, range }
}

export function normalizeSelectionResult(succeeded: boolean, output: string): TextInsertionResult {
  const { status, appBundleId, text = '' } = parse(output)
  // All three must hold. A clean exit with only blanks selected falls through, and as
  // `SELECTED_TEXT` is no error word, it is reported as `FAILED`.
  if (succeeded && status === 'SELECTED_TEXT' && text.trim())
    return { success: true, text: text.trim(), appBundleId }
  return { success: false, error: toError(status, [...KNOWN_ERRORS, 'NO_SELECTION']), appBundleId }
}
