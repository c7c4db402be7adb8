import { describe, expect, it } from 'vitest'
import { correctionPairLabel, detectDictionaryCorrections } from './correction'
import { diffHunks, trimEdgeInsertions } from './hunks'
import { tokenize } from './words'

const corrections = (pasted: string, edited: string): string[] =>
  detectDictionaryCorrections(pasted, edited).map(correctionPairLabel)

const ten = 'alpha and bravo and charlie and delta and echo and'
const change = (words: number) =>
  ten
    .split(' ')
    .map((word, index) => (word !== 'and' && index < words * 2 ? `${word}x` : word))
    .join(' ')

describe('a correction', () => {
  it.each([
    ['of a name', 'call wembrik now', 'call Wembrix now', ['wembrik → Wembrix']],
    ['of its case', 'ask wembrix', 'ask Wembrix', ['wembrix → Wembrix']],
    [
      'of a name that also begins a sentence',
      'Kunal called. Ask kunal.',
      'Kunal called. Ask Kunal.',
      ['kunal → Kunal'],
    ],
    ['of its marks', 'it runs on Node js now', 'it runs on Node.js now', ['Node js → Node.js']],
    ['with words typed after it', 'call wembrik', 'call Wembrix today', ['wembrik → Wembrix']],
    ['that joins two words', 'open git hub please', 'open GitHub please', ['git hub → GitHub']],
    ['that splits a word', 'meet at northwind', 'meet at North Wind', ['northwind → North Wind']],
    ['among words that went with it', 'tell the wembrik team', 'tell Wembrix team', ['wembrik → Wembrix']],
    [
      'in a text without blanks',
      'ウェンブリクに電話して',
      'ウェンブリックスに電話して',
      ['ウェンブリク → ウェンブリックス'],
    ],
    ['of a Chinese name', '请给张伟打个电话', '请给章伟打个电话', ['张伟 → 章伟']],
    ['of its last sign', '請把報告發給李娜', '請把報告發給李那', ['李娜 → 李那']],
    ['of a longer one', '明天和陈小明开会', '明天和陈晓明开会', ['陈小明 → 陈晓明']],
    ['beside words whose place changed', 'Call wembrik.', 'Please call Wembrix.', ['wembrik → Wembrix']],
    ['found twice', 'wembrik and Wembrik too', 'Wembrix and wembrix too', ['wembrik → Wembrix']],
  ])('%s is found', (_, pasted, edited, found) => {
    expect(corrections(pasted, edited)).toEqual(found)
  })

  it.each([
    ['nothing changed but spaces and marks', 'hello, there', 'hello  there!'],
    [
      'a sentence begins elsewhere',
      'Report is here, tomorrow we rest',
      'The report is here. Tomorrow we rest',
    ],
    ['a hyphen went', 'the half-past train', 'the half past train'],
    ['a hyphen came', 'a long term plan', 'a long-term plan'],
    ['an apostrophe was bent', "take Ada's bag", 'take Ada’s bag'],
    ['words came before the text', 'send the report', 'please send the report'],
    ['words came after the text', 'send the report', 'send the report today'],
    ['words came right behind it', 'Send it today.', 'Send it today.The'],
    ['a word was exchanged for another', 'meet at the office', 'meet at the park'],
    ['a small word was put right', 'they left there keys', 'they left their keys'],
    ['a number was put right', 'room 1234 is free', 'room 1243 is free'],
    ['one letter was put right', 'plan b works', 'plan c works'],
    ['one sign that is no name was put right', '我想买车', '我想卖车'],
    ['the text was rewritten', 'send the report to my brother', 'my brother wants a letter from us'],
    ['too many words were put right', ten, change(5)],
    ['the text is too long', `wembrik ${'word '.repeat(600)}`, `Wembrix ${'word '.repeat(600)}`],
  ])('is none when %s', (_, pasted, edited) => {
    expect(corrections(pasted, edited)).toEqual([])
  })

  it('is offered for three words at the most, and for none of more', () => {
    expect(corrections(ten, change(3))).toHaveLength(3)
    expect(corrections(ten, change(4))).toEqual([])
  })
})

it('keeps of an insertion at the edge only what took the place of other words', () => {
  const [hunk] = diffHunks(['call', 'wembrik'], ['call', 'Wembrix', 'today'])
  expect(hunk).toEqual({ removed: ['wembrik'], added: ['Wembrix', 'today'], atStart: false, atEnd: true })
  expect(trimEdgeInsertions(hunk!).added).toEqual(['Wembrix'])
  expect(tokenize(' (don’t) U.S. — e-mail, «हिंदी» ')).toEqual(['don’t', 'U.S', 'e-mail', 'हिंदी'])
})
