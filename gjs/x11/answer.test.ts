import { expect, it } from 'vitest'
import { readAnswer } from './answer'

it('finds the whole answer behind the news of another keyboard layout, and takes no error for one', () => {
  const message = (kind: number, words = 0) => [kind, 0, 0, 0, words, ...Array<number>(27).fill(0)]
  const sent = [...message(34), ...message(34), ...message(1, 2), 1, 2, 3, 4, 5, 6, 7, 8, ...message(0)]
  const read = (length: number) => new DataView(Uint8Array.from(sent.splice(0, length)).buffer)

  const answer = readAnswer(read)
  expect([answer.getUint8(0), answer.byteLength, answer.getUint8(39)]).toEqual([1, 40, 8])
  expect(() => readAnswer(read)).toThrow('refuses')
})
