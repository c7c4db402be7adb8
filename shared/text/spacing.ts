// Vowel signs and accents are characters of their own, and of an emoji often only the second half (Cs) is known.
const ENDS_A_WORD = /[\p{L}\p{M}\p{N}\p{Emoji_Presentation}\p{Cs}.,;:!?…)\]%”»।॥،؛؟۔]/u
const BEGINS_A_WORD = /^[\p{L}\p{N}\p{Emoji_Presentation}\p{Sc}"“„‘«(¿¡]/u

/** One take follows another as one sentence follows another. Scripts that write without spaces keep to that. */
export function needsSpace(before: string, text: string): boolean {
  const unspaced = /[\p{Script=Han}\p{Script=Hiragana}\p{Script=Katakana}\p{Script=Thai}]/u
  if (unspaced.test(before) || unspaced.test(text.charAt(0))) return false
  return ENDS_A_WORD.test(before) && BEGINS_A_WORD.test(text)
}
