import { expect, it } from 'vitest'
import type { HistoryRecord } from '../../../main/ipc/schemas'
import { storedTake } from '../take.fixture'
import { type InterruptedTake, pairWithTexts } from './interrupted'

const said = 'um please send the report to my brother before monday'
const take = (uid: string, words = said, at = '10:00:00'): InterruptedTake => ({
  uid,
  at: Date.parse(`2026-01-01T${at}Z`),
  words,
  isCut: false,
})
const copy = (
  uid: string,
  text: string,
  at = '10:00:04',
  more: Partial<HistoryRecord> = {},
): HistoryRecord => ({
  ...storedTake({ uid, ...more }),
  processedTexts: [{ toneName: 'Email', processedText: text, appLabel: 'Mail', createdAt: '' }],
  createdAt: `2026-01-01T${at}Z`,
})
const mail = 'Hello Ann,\n\nplease send the report to my brother before Monday.'

it.each<[string, InterruptedTake[], HistoryRecord[], string[]]>([
  ['knows the text by its words and its moment', [take('a')], [copy('A', mail)], ['a A']],
  ['doubts words of another time', [take('a')], [copy('A', mail, '10:09:00')], []],
  ['doubts other words', [take('a')], [copy('A', 'The weather is very nice today.')], []],
  [
    'doubts a long text in which a few words stand too',
    [take('a', 'my report')],
    [copy('A', `${mail} ${mail}`)],
    [],
  ],
  ['knows nothing by a take without a word', [take('a', '…')], [copy('A', mail)], []],
  ['doubts words that were said twice', [take('a'), take('b')], [copy('A', mail)], []],
  ['doubts a take with two such texts', [take('a')], [copy('A', mail), copy('B', mail)], []],
  [
    'gives each of two takes with the same words its own text',
    [take('b', said, '10:00:09'), take('a')],
    [copy('B', mail, '10:00:12'), copy('A', mail)],
    ['a A', 'b B'],
  ],
  [
    'doubts two takes with the same words of which only one could have a third text',
    [take('a'), take('b', said, '10:00:09')],
    [copy('A', mail), copy('B', mail), copy('C', mail, '10:01:08')],
    [],
  ],
  [
    'knows a command by its words alone',
    [take('a', 'make it shorter')],
    [copy('A', 'See you.', '10:00:04', { type: 'voice_command', voiceCommandName: 'Make it shorter.' })],
    ['a A'],
  ],
])('%s', (_, takes, copies, pairs) => {
  expect(pairWithTexts(takes, copies).map(([{ uid }, text]) => `${uid} ${text.uid}`)).toEqual(pairs)
})
