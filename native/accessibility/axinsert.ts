// `axinsert`: the accessibility module as a command, for a checkout where the core can't load it.

import { createRequire } from 'node:module'
import type { AccessibilityAddon, TextInsertionResult } from '../../main/desktop/text/addon-types'
import { type Command, parseArguments, toOutput, USAGE } from './command-line'

const note = (text: string) => process.stderr.write(`[axinsert] ${text}\n`)

function run(addon: AccessibilityAddon, command: Command) {
  if (command.operation === 'read-selection') return addon.copySelectedText()
  if (command.operation === 'insert') return addon.insertText(command.text, command.undoFirst, false)
  return addon.replaceTextInRange(command)
}

async function main(): Promise<number> {
  const command = parseArguments(process.argv.slice(2))
  if ('usageError' in command) {
    if (command.usageError) process.stderr.write(`${command.usageError}\n`)
    process.stderr.write(`${USAGE}\n`)
    return 2
  }
  let result: TextInsertionResult
  try {
    const load = createRequire(import.meta.url)
    result = await run(load('../../native/macos-ax-addon/build/Release/wembrix_ax'), command)
  } catch (error) {
    note(String(error))
    result = { success: false, error: 'FAILED' }
  }
  const output = toOutput(command, result)
  note(`result: ${output.status}`)
  process.stdout.write(`${JSON.stringify(output)}\n`)
  return result.success ? 0 : 1
}

void main().then((code) => {
  process.exitCode = code
})
