// Vowel signs and accents are characters of their own, and of an emoji often only one half (Cs) is known.
const ENDS_A_WORD = /[\p{L}\p{M}\p{N}\p{Emoji_Presentation}\p{Cs}.,;:!?…)\]%।॥،؛؟۔]$/u
const BEGINS_A_WORD = /^[\p{L}\p{N}\p{Emoji_Presentation}\p{Cs}\p{Sc}(¿¡]/u

/** Ends of words whose last mark could also open one, as languages differ: what stands around it decides. */
const CLOSES = [
  // A quotation mark behind a word: “Yes.” „Ja.“ »Ja.« ”Ja.”
  /[\p{L}\p{M}\p{N}.,!?…)\]%।؟۔]["“”‘«»‹›״]$/u,
  // French leaves blanks inside.
  /«\s[^«»]*\s»$/u,
  // An apostrophe stands behind letters too, but no word begins with one and ends with the next.
  /[.,!?…]['’]$|(^|[^\p{L}\p{N}])(‘[^‘’]*’|'[^']*')$/u,
  // "5 €", but "€5".
  /\p{N}\s?\p{Sc}$/u,
]
const QUOTE = /^["'“”„‘’‚«»‹›״]/u
const OPENING_QUOTE = new RegExp(`${QUOTE.source}[\\p{L}\\p{N}¿¡]`, 'u')
/** "We meet –", but neither "2019–" nor the minus of "–5". */
const DASH = /\S\s[–—]$/u

const UNSPACED = /[\p{Script=Han}\p{Script=Hiragana}\p{Script=Katakana}\p{Script=Thai}]/u

const endsWord = (text: string): boolean => ENDS_A_WORD.test(text) || CLOSES.some((mark) => mark.test(text))

/** One take follows another as one sentence follows another. Scripts that write without spaces keep to that. */
function needsSpace(before: string, after: string, isWordNext: boolean): boolean {
  if (UNSPACED.test(before.slice(-1)) || UNSPACED.test(after.charAt(0))) return false
  return isWordNext && (endsWord(before) || (DASH.test(before) && !/^\p{N}/u.test(after)))
}

/** What stands on both sides of a text, or of a place for one. */
export interface Ends {
  /** As much as is known of it: a quotation mark alone doesn't tell whether it opens or closes. */
  before: string
  after: string
}

export const NO_BLANKS: Ends = { before: '', after: '' }

/** What a text needs on both sides so that it doesn't run into its neighbours: a space, or nothing. */
export function spacesAround(text: string, { before, after }: Ends): Ends {
  const beginsWord = BEGINS_A_WORD.test(text) || QUOTE.test(text)
  const isWordBehind = BEGINS_A_WORD.test(after) || OPENING_QUOTE.test(after)
  return {
    before: needsSpace(before, text, beginsWord) ? ' ' : '',
    after: needsSpace(text, after, isWordBehind) ? ' ' : '',
  }
}

/** Whether a text that is taken away leaves a blank beside another one, or at the beginning of a line. */
export const leavesTwoBlanks = ({ before, after }: Ends): boolean =>
  /(^|\s)$/.test(before) && /^[^\S\n]/.test(after)
