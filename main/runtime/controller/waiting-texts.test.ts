import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { createRehearsal } from './rehearsal.fixture'

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

/** Two takes whose texts found no field. */
async function letTwoWait() {
  const take = createRehearsal({ paste: { success: true, clipboardOnly: true } })
  const dictate = async (uid: string, cleanedTranscript: string) => {
    take.now.backend = { data: { cleanedTranscript, uid, tone: 'Chat' } }
    await take.dictate(2000)
  }
  await dictate('one', 'First.')
  await dictate('two', 'Second.')
  return { ...take, dictate }
}

it('gives way to whoever speaks, and offers all that was not pasted again', async () => {
  const take = await letTwoWait()
  expect([take.told(), take.calls.at(-1)]).toEqual(['First. Second.', 'clipboard First. Second.'])
  take.press()
  await take.wait(100)
  expect(take.told()).toBe('')
  take.command('cancel-recording', { isShortcut: true })
  await take.wait(0)
  expect(take.told()).toBe('First. Second.')

  const copies = () => take.calls.filter((call) => call.startsWith('clipboard')).length
  const before = copies()
  take.now.paste = { success: true }
  await take.dictate('three', 'Third.')
  // Somebody may have copied something else since.
  expect([take.told(), copies()]).toEqual(['First. Second.', before])
})

it.each([
  ['pasted', 'First. Second.'],
  ['closed', ''],
])('offers no text again that was %s', async (how, shown) => {
  const take = await letTwoWait()
  if (how === 'pasted') take.paste()
  else take.command('card-closed', { text: 'First. Second.' })
  await take.wait(0)
  expect(take.told()).toBe(shown)
  await take.dictate('three', 'Third.')
  expect(take.told()).toBe('Third.')
})

it('gives each text another style for itself, in its own entry', async () => {
  const take = await letTwoWait()
  take.now.backend = { data: { cleanedTranscript: '- Hey!' } }
  take.command('paste-tone-change', { toneId: 'mail' })
  await take.wait(1000)
  expect([take.told(), take.shown().pasteActiveToneId]).toEqual(['- Hey!\n- Hey!', 'mail'])
  expect(take.calls.filter((call) => /variant|Hey!<br>/.test(call))).toEqual([
    'variant one Mail - Hey!',
    'variant two Mail - Hey!',
    'clipboard - Hey!<br>- Hey!',
  ])
})
