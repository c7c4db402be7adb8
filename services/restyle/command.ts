import { toHindi } from './hindi'
import { phrasePattern } from './phrase'
import { items, restyle, type Speaker } from './restyle'
import { sentences } from './tidy'
import { traitsOf } from './traits'

const ALL =
  '(?:all of )?(?:this|it|that|these|them|everything|all|(?:this|the|that) (?:text|sentence|paragraph|selection))'

/** The commands that change a selection in another way than a style does; the first that fits is carried out. */
const commands: Array<[said: RegExp, edit: (selection: string, said: RegExpExecArray) => string | null]> = [
  // A text doesn't tell what it was before, and stays as it is.
  [/^undo\b/i, (selection) => selection],
  [new RegExp(`^(?:remove|delete|erase)(?: ${ALL})?$`, 'i'), () => ''],
  [
    new RegExp(`^(?:replace|change|swap) (?!${ALL}\\b)(.+?),? (?:with|by|to|into) (.+)$`, 'i'),
    (selection, [, from = '', to = '']) => exchange(selection, wordsIn(from), wordsIn(to)),
  ],
  [
    /^(?:remove|delete|erase|drop|take out) (.+)$/i,
    (selection, [, word = '']) =>
      exchange(selection, wordsIn(word), '')
        ?.replace(/ {2,}/g, ' ')
        .replace(/ ([,.!?])/g, '$1')
        .trim() ?? null,
  ],
  [
    /\bnumber(?:ed)?\b.*\b(?:list|points|lines)\b|\blist\b.*\bnumbers\b/i,
    (selection) =>
      items(selection.split('\n').filter(Boolean))
        .map((item, index) => `${index + 1}. ${item}`)
        .join('\n'),
  ],
  [
    /\btitle[ -]case\b/i,
    (selection) => selection.replace(/\p{L}[\p{L}'’]*/gu, (word) => word[0]!.toUpperCase() + word.slice(1)),
  ],
  [
    /\b(?:sort|alphabetical)/i,
    (selection) =>
      selection
        .split('\n')
        .sort((a, b) => a.localeCompare(b))
        .join('\n'),
  ],
  // There is no other language here, whichever was asked for.
  [/\b(?:translate|hindi)\b/i, toHindi],
  [/\b(?:one|1|single)[ -](?:line|paragraph)\b/i, (selection) => selection.replace(/\s*\n\s*/g, ' ')],
]

/** The command itself, without what makes it polite and the mark at its end. */
const wishOf = (command: string): string =>
  command
    .trim()
    .replace(/^(?:(?:please|(?:can|could|would) you),? )+/i, '')
    .replace(/(?:,? please)?[.,!?]*$/i, '')

/** "the word “page”" means page. */
const wordsIn = (named: string): string =>
  named.replace(/^(?:the )?words? (?=.)/i, '').replace(/^["“]|[.,]?["”]$/g, '')

function exchange(selection: string, from: string, to: string): string | null {
  const pattern = phrasePattern(from)
  return pattern.test(selection) ? selection.replace(pattern, () => to) : null
}

/** Does to a selected text what a person said should be done to it. */
export function applyCommand(selection: string, command: string, speaker: Speaker = {}): string {
  const wish = wishOf(command)
  for (const [said, edit] of commands) {
    const match = said.exec(wish)
    const edited = match && edit(selection, match)
    if (edited !== null) return edited
  }
  const traits = traitsOf(wish)
  const source = /\b(?:short|summar|brief|trim|cut)/i.test(wish) ? shorten(selection) : selection
  return restyle(source, traits, speaker)
}

/** Keeps the sentences that say most, in their order; of a single one, the main clause. */
function shorten(text: string): string {
  const all = text.split('\n').flatMap(sentences)
  if (all.length < 2)
    return text.replace(/,? (?:which|because|since|although|so that|even though|as well as) .*$/i, '')
  const weight = (sentence: string): number => new Set(sentence.toLowerCase().match(/\p{L}{5,}/gu)).size
  const kept = new Set([...all].sort((a, b) => weight(b) - weight(a)).slice(0, Math.ceil(all.length / 2)))
  return all.filter((sentence) => kept.has(sentence)).join(' ')
}
