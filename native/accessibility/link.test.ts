import { expect, it } from 'vitest'
import { createLink } from './link'
import type { AnswerOf } from './protocol'

/** Answers as it is told to, in pieces that end within a character. */
const HOST = `
  const say = (message) => {
    const bytes = Buffer.from(JSON.stringify(message) + '\\n')
    const half = bytes.indexOf(0xc3) + 1
    process.stdout.write(bytes.subarray(0, half))
    setTimeout(() => process.stdout.write(bytes.subarray(half)), 20)
  }
  let first, talkKey
  require('readline').createInterface(process.stdin).on('line', (line) => {
    const { id, operation, argument } = JSON.parse(line)
    if (operation === 'setHotkeys') talkKey = argument.pushToTalkHotKey
    if (operation === 'insert') first = id
    if (operation === 'markedText') say({ id, answer: { text: 'grün ' + talkKey, mark: 1 } })
    if (operation === 'read') {
      process.stdout.write(JSON.stringify({ id: first, answer: { success: true } }) + '\\n')
      say({ id, answer: { success: true, text: 'Grüße' } })
    }
    if (operation === 'postCopy') process.exit()
  })`

it('gives each question its answer, whether or not the core stands still for it, and each new host its greeting', async () => {
  const argument = { primaryHotKey: '', pushToTalkHotKey: 'F13' }
  const { ask, askNow } = createLink([process.execPath, '-e', HOST], () => ({
    operation: 'setHotkeys',
    argument,
  }))
  const around = { range: { location: 0, length: 0 }, margin: 0, appBundleId: 'editor' }
  expect(await ask('markedText', undefined)).toEqual({ text: 'grün F13', mark: 1 })

  const inserted = ask('insert', { text: 'a', undoFirst: false, resetFormatting: false })
  expect(askNow('read', around, 2000)).toEqual({ success: true, text: 'Grüße' })
  expect(await inserted).toEqual({ success: true })

  const waited = (limitMs: number, run: () => AnswerOf<'screenContext'> | boolean | undefined) => {
    const started = performance.now()
    expect(run()).toBeUndefined()
    expect(performance.now() - started).toBeLessThan(limitMs)
  }
  // One that never answers, and one that ends instead.
  waited(1000, () => askNow('screenContext', undefined, 50))
  waited(4000, () => askNow('postCopy', undefined, 5000))

  expect(await ask('markedText', undefined)).toEqual({ text: 'grün F13', mark: 1 })
  expect(await ask('copySelection', undefined, 50)).toBeUndefined()
})
