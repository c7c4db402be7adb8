import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { createRehearsal } from '../controller/rehearsal.fixture'

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

it('writes a practice text at the cursor once the tour is put away, and finds it there for half a minute', async () => {
  const { command, wait, now, dictate, pasted, shown } = createRehearsal({ tour: { active: true } })
  const restyle = async (toneId: string) => {
    command('set-tone', { toneId })
    now.tour = {}
    await wait(1000)
  }
  await dictate(1000)
  now.backend = { data: { cleanedTranscript: 'hey world', tone: 'Chat', uid: 'row-1' } }
  await restyle('chat')
  expect(pasted).toEqual(['hey world'])
  await restyle('mail')
  expect(pasted.splice(0)).toEqual(['hey world', 'replaced by hey world'])
  await wait(30_000)
  await restyle('chat')
  expect(pasted.splice(0)).toEqual(['hey world'])

  now.backend = { status: 500, data: {} }
  await restyle('mail')
  expect([pasted, shown().activeToneId]).toEqual([[], 'chat'])
})
