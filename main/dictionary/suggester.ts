import {
  type CorrectionPair,
  correctionPairKey,
  correctionPairLabel,
  DICTIONARY_CORRECTION_PROMPT,
  detectDictionaryCorrections,
} from '../../shared/dictionary/correction'
import type { WidgetActionCardInput } from '../ipc/schemas'

const { maxPerEdit, promptMs, actionPrefix } = DICTIONARY_CORRECTION_PROMPT
const TRIGGER = 'external_app'
const DUPLICATE = 409

interface SuggesterDeps {
  listEntryWords(): Promise<string[]>
  createEntry(pair: CorrectionPair): Promise<{ ok: boolean; status?: number }>
  showCard(card: WidgetActionCardInput): void
  showToast(message: string): void
  capture(event: string, properties: Record<string, unknown>): void
  onEntryCreated(): void
  newId(): string
}

/** Offers the words that somebody put right on cards of the widget, each word once. */
export function createDictionaryCorrectionSuggester(deps: SuggesterDeps) {
  const handled = new Set<string>()
  const pending = new Map<string, CorrectionPair>()
  const isNew = (pair: CorrectionPair): boolean => !handled.has(correctionPairKey(pair))

  async function add(pair: CorrectionPair): Promise<void> {
    const result = await deps.createEntry(pair).catch(() => ({ ok: false, status: undefined }))
    if (result.ok) {
      deps.capture('dictionary_entry_created', { source: 'auto_correction', trigger: TRIGGER })
      deps.onEntryCreated()
    } else if (result.status !== DUPLICATE) {
      deps.showToast(`Couldn't add "${correctionPairLabel(pair)}" to your dictionary`)
    }
  }

  return {
    async handleEdit(original: string, edited: string): Promise<void> {
      const pairs = detectDictionaryCorrections(original, edited).filter(isNew)
      if (pairs.length === 0) return
      const words = await deps.listEntryWords().catch(() => [])
      const known = new Set(words.map((word) => word.trim().toLowerCase()))
      // Another edit may have offered them while the dictionary was read.
      const offered = pairs.filter((pair) => isNew(pair) && !known.has(pair.from.toLowerCase()))
      for (const pair of offered.slice(0, maxPerEdit)) {
        const actionId = actionPrefix + deps.newId()
        handled.add(correctionPairKey(pair))
        pending.set(actionId, pair)
        deps.capture('dictionary_correction_suggested', { trigger: TRIGGER })
        deps.showCard({
          title: 'Add to your dictionary?',
          subtitle: correctionPairLabel(pair),
          actionId,
          dismissAfterMs: promptMs,
        })
      }
    },

    /** Whether the button belongs to one of these cards. */
    handleAction(actionId: string): boolean {
      const pair = pending.get(actionId)
      if (!pair) return false
      pending.delete(actionId)
      void add(pair)
      return true
    },
  }
}
