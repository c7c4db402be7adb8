import { expect, it } from 'vitest'
import type { HistoryRecord } from '../../ipc/schemas'
import { takeAt } from '../testing'
import { isTextOf, type SentTake } from './sent-takes'

const said = 'um please send the report to my brother before monday'
const take = (words = said, selection = ''): SentTake => ({
  uid: 'local-1',
  at: '2026-01-01T10:00:00Z',
  appName: 'Mail',
  selection,
  words,
  isAwaited: false,
})
const copy = (processedText: string, more: Partial<HistoryRecord> = {}) =>
  takeAt('2026-01-01T10:00:04Z', {
    appName: 'Mail',
    processedTexts: [{ toneName: 'Email', processedText, appLabel: '', createdAt: '' }],
    ...more,
  })
const text = 'Please send the report to my brother before Monday.'
const command = {
  type: 'voice_command',
  voiceCommandRaw: 'A long text.',
  voiceCommandName: 'shorter',
} as const

it.each<[string, SentTake, HistoryRecord, boolean]>([
  ['by its words', take(), copy(text), true],
  ['in a letter', take(), copy(`Hello,\n\n${text}\n\nBest regards,\nAda Moss\nProduct lead`), true],
  [
    'under a greeting that was said',
    take('hi sam thank you'),
    copy('Hi Sam,\n\nThank you.\n\nCheers,\nAda'),
    true,
  ],
  ['by a command and what it was for', take('shorter', 'A long text.'), copy('A text.', command), true],
  ['not a minute later', take(), copy(text, { createdAt: '2026-01-01T10:01:01Z' }), false],
  ['not in another program', take(), copy(text, { appName: 'Chat' }), false],
  ['not with another word', take(), copy(text.replace('brother', 'mother')), false],
  ['not with one word more', take(), copy(`Also ${text}`), false],
  ['not with one word less', take(), copy(text.replace(' before Monday', '')), false],
  ['not with another letter', take('take option e'), copy('Take option U.'), false],
  ['not by a word that others say too', take('we'), copy('We should leave at seven.'), false],
  ['not by how a letter ends', take('thanks'), copy('Hello,\n\nSee you at five.\n\nThanks,\nAda'), false],
  ['not without a word', take('…'), copy('…'), false],
  ['not by a command for another text', take('shorter', 'Another text.'), copy('A text.', command), false],
  ['not by a text that sounds like a command', take('shorter', 'A long text.'), copy('Shorter.'), false],
])('knows the text of a take %s', (_, sent, account, isKnown) => {
  expect(isTextOf(sent, account)).toBe(isKnown)
})
