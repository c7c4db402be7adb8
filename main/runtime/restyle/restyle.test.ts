import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { createRehearsal } from '../controller/rehearsal.fixture'

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

it('gives a new style to the tour that it was chosen in, also when that ends meanwhile', async () => {
  const { command, wait, now, dictate, pasted, tourOutput, shown } = createRehearsal({
    tour: { active: true },
  })
  const restyle = async (toneId: string) => {
    now.tour = { active: true }
    command('set-tone', { toneId })
    now.tour = {}
    await wait(1000)
  }
  await dictate(1000)
  now.backend = { data: { cleanedTranscript: 'hey world', tone: 'Chat', uid: 'row-1' } }
  await restyle('chat')
  now.backend = { status: 500, data: {} }
  await restyle('mail')
  expect([tourOutput, pasted]).toEqual([['Hello, world.', 'hey world'], []])
  expect(shown().activeToneId).toBe('chat')
})

it('gives the text of the tour another style also after a take without words', async () => {
  const { command, wait, now, dictate, pasted, tourOutput } = createRehearsal({ tour: { active: true } })
  await dictate(1000)
  now.words = ''
  await dictate(1000)
  command('set-tone', { toneId: 'chat' })
  await wait(1000)
  expect([tourOutput, pasted]).toEqual([['Hello, world.', '', 'Hello, world.'], []])
})

it('keeps the text of the tour while the window is in the back, and has none when the next tour begins', async () => {
  const begun = { active: true, additionalInstructions: 'Be clear.' }
  const { command, wait, now, dictate, tourOutput, charges, told } = createRehearsal({ tour: begun })
  const chooseStyle = async (tour: typeof now.tour) => {
    now.tour = tour
    command('set-tone', { toneId: 'chat' })
    await wait(1000)
  }
  await dictate(1000)
  await chooseStyle({})
  await chooseStyle({ active: true })
  expect(tourOutput).toHaveLength(2)
  expect(charges).toHaveBeenCalledTimes(2)

  await chooseStyle(begun)
  expect(tourOutput).toHaveLength(2)
  expect(charges).toHaveBeenCalledTimes(2)
  expect(told()).toBe('Select some text first, then choose a style.')
  await dictate(1000)
  await chooseStyle({ active: true })
  expect(tourOutput).toHaveLength(4)
})
