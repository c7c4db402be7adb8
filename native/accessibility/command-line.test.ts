import { expect, it } from 'vitest'
import { parseArguments } from './command-line'

it.each([
  ['--selected-text', { operation: 'read-selection' }],
  ['a b --undo-first', { operation: 'insert', text: 'a b --undo-first', undoFirst: false }],
  ['--undo-first a', { operation: 'insert', text: 'a', undoFirst: true }],
  [
    '--replace-range 4 2 --expected-bundle-id Gedit --expected-prefix ol new',
    {
      operation: 'replace',
      text: 'new',
      range: { location: 4, length: 2 },
      appBundleId: 'Gedit',
      expectedPrefix: 'ol',
      expectedSuffix: '',
    },
  ],
  ['', { usageError: null }],
  ['--replace-range 4 x new', { usageError: null }],
  ['--expected-prefix', { usageError: 'Missing value for --expected-prefix' }],
  ['--selected-text a', { usageError: 'Unexpected text argument with --selected-text' }],
  ['--nothing a', { usageError: 'Unknown flag: --nothing' }],
])('reads "%s"', (line, command) => {
  expect(parseArguments(line.split(' ').filter(Boolean))).toEqual(command)
})
