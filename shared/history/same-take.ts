// Recognises a take in what the account keeps of it, under an id of which this device has never heard: when an answer is
// lost, only what both certainly share can tell, which is the moment and the words.

/** The backend has half a minute for an answer, and its clock is another one. */
export const SAME_MOMENT_MS = 60_000
/** Styles leave out fillers and change single words. */
const SAME_WORDS = 0.75
/** As many as a letter's greeting and its sender's name, and what else a style may add to each word that was said. */
const FRAME_WORDS = 15
const WRITTEN_PER_SAID = 2

interface SaidTake {
  /** When the take's words were complete. */
  at: number
  words: string
}

interface Copy {
  createdAt: string
  type?: string
  voiceCommandName?: string | null
  processedTexts: { processedText: string }[]
}

const wordsOf = (text: string): string[] => text.toLowerCase().match(/[\p{L}\p{M}\p{N}]+/gu) ?? []

export function isTextOf({ at, words }: SaidTake, copy: Copy): boolean {
  if (!(Math.abs(Date.parse(copy.createdAt) - at) <= SAME_MOMENT_MS)) return false
  const said = wordsOf(words)
  // What was heard may be nothing but a full stop, which would fit every text.
  if (said.length === 0) return false
  if (copy.type === 'voice_command') return said.join(' ') === wordsOf(copy.voiceCommandName ?? '').join(' ')
  return copy.processedTexts.some(({ processedText }) => {
    const written = wordsOf(processedText)
    // "Thanks" stands in many a long text of somebody who has said it a moment before.
    if (written.length > FRAME_WORDS + WRITTEN_PER_SAID * said.length) return false
    return said.filter((word) => written.includes(word)).length >= SAME_WORDS * said.length
  })
}

type Texts = Pick<Copy, 'processedTexts'>

const longest = ({ processedTexts }: Texts): number =>
  Math.max(0, ...processedTexts.map(({ processedText }) => wordsOf(processedText).length))

/**
 * Whether a copy was made before all words of the take were known: the speech service had broken off, and the rest was
 * recovered from the recording.
 */
export const lacksWords = (copy: Texts, take: Texts): boolean => longest(copy) < longest(take)
