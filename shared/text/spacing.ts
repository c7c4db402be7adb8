// Vowel signs and accents are characters of their own, and of an emoji often only one half (Cs) is known.
const ENDS_A_WORD = /[\p{L}\p{M}\p{N}\p{Emoji_Presentation}\p{Cs}.,;:!?…)\]%”»।॥،؛؟۔]/u
const BEGINS_A_WORD = /^[\p{L}\p{N}\p{Emoji_Presentation}\p{Cs}\p{Sc}"“„‘«(¿¡]/u

/** One take follows another as one sentence follows another. Scripts that write without spaces keep to that. */
function needsSpace(before: string, text: string): boolean {
  const unspaced = /[\p{Script=Han}\p{Script=Hiragana}\p{Script=Katakana}\p{Script=Thai}]/u
  if (unspaced.test(before) || unspaced.test(text.charAt(0))) return false
  return ENDS_A_WORD.test(before) && BEGINS_A_WORD.test(text)
}

/** The ends of a text, or of a place for one. */
export interface Ends {
  before: string
  after: string
}

/** What a text needs on both sides so that it doesn't run into its neighbours: a space, or nothing. */
export function spacesAround(text: string, neighbours: Ends): Ends {
  return {
    before: needsSpace(neighbours.before, text) ? ' ' : '',
    after: needsSpace(text.slice(-1), neighbours.after) ? ' ' : '',
  }
}
