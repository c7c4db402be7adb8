import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { createRuntimeClock } from '../clock'
import { detectDictionaryCorrections } from './correction'
import type { FieldLook } from './tracker'
import { createEditWatch } from './watch'

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

/** Somebody writes in a field into which this text was just put. */
function write(text: string, { before = 'Dear Sam, ', after = '' } = {}) {
  let field = before + text + after
  let caret = before.length + text.length
  let answer: 'in time' | 'behind' | 'not read' = 'in time'
  const offers: string[] = []
  const watch = createEditWatch(createRuntimeClock(), (original, edited) => {
    for (const { from, to } of detectDictionaryCorrections(original, edited)) offers.push(`${from} → ${to}`)
  })
  watch.start({
    text,
    range: { location: before.length, length: text.length },
    look: async (): Promise<FieldLook> =>
      answer === 'in time' ? { text: field, start: 0, reachedEnd: true, caret } : answer,
  })
  const pause = (ms: number) => vi.advanceTimersByTimeAsync(ms)
  const person = {
    offers,
    watch,
    pause,
    answers(how: typeof answer) {
      answer = how
    },
    /** The caret goes behind this word. */
    goTo(word: string) {
      caret = field.indexOf(word) + word.length
    },
    goToEnd() {
      caret = field.length
    },
    async type(typed: string) {
      for (const letter of typed) {
        field = field.slice(0, caret) + letter + field.slice(caret)
        caret++
        await pause(120)
      }
    },
    async erase(letters: number) {
      for (let left = letters; left > 0 && caret > 0; left--) {
        field = field.slice(0, caret - 1) + field.slice(caret)
        caret--
        await pause(33)
      }
    },
    async correct(word: string, into: string) {
      person.goTo(word)
      await person.erase(word.length)
      await person.type(into)
    },
  }
  return person
}

it('offers a word that was put right, also when the caret stays at it', async () => {
  const person = write('please call wembrik about the report')
  await person.pause(1500)
  await person.correct('wembrik', 'Wembrix')
  await person.pause(1500)
  expect(person.offers).toEqual([])
  await person.pause(6000)
  expect(person.offers).toEqual(['wembrik → Wembrix'])
  await person.correct('report', 'reporting')
  person.goToEnd()
  await person.pause(600_000)
  expect(person.offers.slice(-1)).toEqual(['report → reporting'])
  expect(vi.getTimerCount()).toBe(0)
})

it('offers nothing of a text that is deleted, at whatever moment the next one comes', async () => {
  const sentences = [
    'I would like some garbanzo',
    'we drive to manchester',
    'please send it',
    '明天和陈晓明开会',
  ]
  for (const sentence of sentences) {
    for (let left = 0; left < sentence.length; left++) {
      const person = write(sentence)
      await person.pause(1500)
      await person.erase(sentence.length - left)
      await person.pause(left % 3 === 0 ? 10_000 : 900)
      person.watch.finish()
      expect(person.offers, `${sentence} without ${sentence.length - left}`).toEqual([])
    }
  }
})

it('waits for the end of a word in which its writer pauses', async () => {
  const person = write('ask vandermeer for it')
  await person.pause(1500)
  person.goTo('vandermeer')
  await person.erase(4)
  await person.pause(20_000)
  expect(person.offers).toEqual([])
  await person.type('meyer')
  person.goToEnd()
  await person.pause(3000)
  expect(person.offers).toEqual(['vandermeer → vandermeyer'])
})

it('offers a Chinese name at whose last sign the caret stays', async () => {
  const person = write('请打给李娜')
  await person.pause(1500)
  await person.erase(1)
  await person.pause(10_000)
  expect(person.offers).toEqual([])
  await person.type('娅')
  await person.pause(7500)
  expect(person.offers).toEqual(['李娜 → 李娅'])
})

it('learns what is put right long after its writer has gone on writing', async () => {
  const person = write('call wembrik')
  await person.pause(1500)
  await person.type(' and tell them that we are going to be late again today')
  await person.pause(5000)
  await person.correct('wembrik', 'Wembrix')
  person.goToEnd()
  await person.pause(3000)
  expect(person.offers).toEqual(['wembrik → Wembrix'])
})

it('rests while its writer looks up a spelling in another window', async () => {
  const person = write('call wembrik now')
  await person.pause(1500)
  person.goTo('wembrik')
  await person.erase(7)
  await person.type('Wen')
  person.answers('behind')
  await person.pause(4 * 60_000)
  expect(person.offers).toEqual([])
  person.answers('in time')
  await person.erase(1)
  await person.type('mbrix')
  person.goToEnd()
  await person.pause(3000)
  expect(person.offers).toEqual(['wembrik → Wembrix'])
})

it('takes a look that failed for no look at all, also the first one', async () => {
  const person = write('call wembrik now')
  person.answers('not read')
  await person.pause(5000)
  person.answers('in time')
  await person.pause(1000)
  person.goTo('wembrik')
  await person.erase(2)
  await person.pause(900)
  person.answers('not read')
  await person.pause(15_000)
  expect(person.offers).toEqual([])
  person.answers('in time')
  await person.type('ix')
  person.goToEnd()
  await person.pause(3000)
  expect(person.offers).toEqual(['wembrik → wembrix'])
})

it('reports what was seen when the next text comes, and nothing once whoever wrote it has left', async () => {
  const next = write('call wembrik now')
  const left = write('call wembrik now')
  for (const person of [next, left]) {
    await person.pause(1500)
    await person.correct('wembrik', 'Wembrix')
    await person.pause(900)
  }
  next.watch.finish()
  left.watch.abandon()
  expect([next.offers, left.offers]).toEqual([['wembrik → Wembrix'], []])
  expect(vi.getTimerCount()).toBe(0)
})
