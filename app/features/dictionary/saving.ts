/** What every analytics event about a word has in common. */
export const about = { object_type: 'dictionary_entry', feature: 'dictionary', surface: 'main_window' }

const DUPLICATE = 409

/** Why a word was not saved, in words for its user. */
export const refusalText = (answer: { status: number } | null, otherwise: string): string =>
  answer?.status === DUPLICATE ? 'That word is already in your dictionary.' : otherwise
