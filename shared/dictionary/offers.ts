import {
  type CorrectionPair,
  correctionPairKey,
  DICTIONARY_CORRECTION_PROMPT,
  detectDictionaryCorrections,
} from './correction'

const { maxPerEdit, actionPrefix } = DICTIONARY_CORRECTION_PROMPT

export interface CorrectionOffer {
  pair: CorrectionPair
  /** Comes back with the answer. */
  actionId: string
}

/** Which corrections are worth a question: each one once, and none that the dictionary has already. */
export function createCorrectionOffers(newId: () => string) {
  const handled = new Set<string>()
  const pending = new Map<string, CorrectionPair>()
  const isNew = (pair: CorrectionPair): boolean => !handled.has(correctionPairKey(pair))

  return {
    find: (original: string, edited: string): CorrectionPair[] =>
      detectDictionaryCorrections(original, edited).filter(isNew),

    /** Another edit may have offered some of them since they were found. */
    offer(found: CorrectionPair[], knownWords: string[]): CorrectionOffer[] {
      const known = new Set(knownWords.map((word) => word.trim().toLowerCase()))
      const offered = found.filter((pair) => isNew(pair) && !known.has(pair.from.toLowerCase()))
      return offered.slice(0, maxPerEdit).map((pair) => {
        const actionId = actionPrefix + newId()
        handled.add(correctionPairKey(pair))
        pending.set(actionId, pair)
        return { pair, actionId }
      })
    },

    /** What somebody wants to have in the dictionary; nothing the second time. */
    accept(actionId: string): CorrectionPair | undefined {
      const pair = pending.get(actionId)
      pending.delete(actionId)
      return pair
    },
  }
}
