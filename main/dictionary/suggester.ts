import type { RuntimeClock, TimerHandle } from '../../shared/clock'
import {
  type CorrectionPair,
  correctionPairLabel,
  DICTIONARY_CORRECTION_PROMPT,
} from '../../shared/dictionary/correction'
import { type CorrectionOffer, createCorrectionOffers } from '../../shared/dictionary/offers'
import type { WidgetActionCardInput } from '../ipc/schemas'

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
  clock: RuntimeClock
}

/** Offers the words that somebody put right on cards of the widget, each word once. */
export function createDictionaryCorrectionSuggester(deps: SuggesterDeps) {
  const { clock } = deps
  let offers = createCorrectionOffers(deps.newId)
  let waiting: CorrectionOffer[] = []
  let cardCloses: TimerHandle | undefined

  /** The widget has room for one card: the next comes when this one is tapped, or has closed by itself. */
  function showNext(): void {
    clock.clearTimeout(cardCloses)
    cardCloses = undefined
    const next = waiting.shift()
    if (!next) return
    const { promptMs } = DICTIONARY_CORRECTION_PROMPT
    cardCloses = clock.setTimeout(showNext, promptMs)
    deps.capture('dictionary_correction_suggested', { trigger: TRIGGER })
    deps.showCard({
      title: 'Add to your dictionary?',
      subtitle: correctionPairLabel(next.pair),
      actionId: next.actionId,
      dismissAfterMs: promptMs,
    })
  }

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
      const own = offers
      const found = own.find(original, edited)
      if (found.length === 0) return
      const words = await deps.listEntryWords().catch(() => [])
      if (own !== offers) return
      waiting.push(...own.offer(found, words))
      if (cardCloses === undefined) showNext()
    },

    /** Adds the word whose button was pressed; false for the button of any other card. */
    handleAction(actionId: string): boolean {
      const pair = offers.accept(actionId)
      if (!pair) return false
      void add(pair)
      showNext()
      return true
    },

    /** Drops all offers when their user has left: the next one is not to be asked about them. */
    forget(): void {
      offers = createCorrectionOffers(deps.newId)
      waiting = []
      clock.clearTimeout(cardCloses)
      cardCloses = undefined
    },
  }
}
