import { countWords } from '../../shared/credits/balance'
import type { Ledger } from '../credits/ledger'
import { ok, type Routes, refuse, text } from '../http/routes'
import { restyle } from '../restyle/restyle'
import { type Traits, traitsOf } from '../restyle/traits'

const KEEP = 'Keep the meaning, the names and the numbers as they are.'

/** What a style means by a word, said so that nobody can take it another way. */
const explained: Array<[applies: (traits: Traits) => boolean, line: string]> = [
  [({ wording }) => wording === 'formal', 'Write full forms and whole sentences.'],
  [({ wording }) => wording === 'casual', 'Sound like a person who talks to a colleague.'],
  [({ direct }) => direct, 'Leave out fillers, hedges and repetitions.'],
  [({ warm }) => warm, 'End on an upbeat note.'],
  [({ layout }) => layout === 'mail', 'Open with a greeting and close with a sign-off.'],
  [({ layout }) => layout === 'list', 'Put one point on each line.'],
]

/** Tidies the sentences of a text in Markdown; headings, links and marks stay as they are. */
const refineText = (markdown: string): string =>
  markdown
    .split('\n')
    .map((line) => {
      if (/^\s*(#|$)|\]\(/.test(line)) return line
      const [, before, sentence = '', after] = line.match(/^([\s>*_-]*(?:\d+\. )?)(.*?)([*_]*)$/) ?? []
      return `${before}${restyle(sentence, traitsOf(''))}${after}`
    })
    .join('\n')

/** The same wish in clear sentences, and for a style what follows from it. A text that is clear stays as it is. */
export function refinePrompt(prompt: string, isForStyle: boolean): string {
  if (prompt.includes(KEEP)) return prompt
  if (!isForStyle) return refineText(prompt)
  const wish = restyle(prompt, traitsOf(''))
  const lines = explained.flatMap(([applies, line]) => (applies(traitsOf(prompt)) ? [line] : []))
  return [wish, '', ...[...lines, KEEP].map((line) => `- ${line}`)].join('\n')
}

export const promptRoutes = (ledger: Ledger): Routes => ({
  'POST /prompt/optimize': ({ account, body }) => {
    const prompt = text(body.prompt)
    if (prompt === '') return refuse(400, 'There is no prompt to work on.')
    const price = { job: 'prompt', mode: 'everyday', words: countWords(prompt), app: 'Wembrix' } as const
    if (!ledger.charge(account.id, price)) return refuse(402, 'You have no credits left for this.')
    return ok({ optimized: refinePrompt(prompt, body.source !== 'persona') })
  },
})
