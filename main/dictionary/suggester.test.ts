/*
 * Tests how the suggester turns edits into cards, one at a time, and what a tap or a change of
 * user does to them. The dictionary's words and the backend's answer are given to offer, and cards
 * are collected in the order shown. Time is faked, so a card closes only when a test advances the
 * clock.
 */
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest'
import { createRuntimeClock } from '../../shared/clock'
import { createDictionaryCorrectionSuggester } from './suggester'

const PASTED = 'call wembrik now'

describe('the cards for corrections', () => {
  beforeEach(() => void vi.useFakeTimers())
  afterEach(() => void vi.useRealTimers())

  function offer({ words = [] as string[], result = { ok: true, status: 200 } } = {}) {
    const cards: { subtitle?: string | null; actionId: string }[] = []
    const showToast = vi.fn()
    const onEntryCreated = vi.fn()
    let id = 0
    const suggester = createDictionaryCorrectionSuggester({
      listEntryWords: async () => words,
      createEntry: async () => result,
      showCard: (card) => cards.push(card),
      showToast,
      capture() {},
      onEntryCreated,
      newId: () => String(++id),
      clock: createRuntimeClock(),
    })
    return { suggester, cards, showToast, onEntryCreated }
  }

  it('offer each word once, two at a time, and none that is known', async () => {
    const { suggester, cards } = offer({ words: [' Delta '] })
    const edit = ['alpha and bravo and charlie', 'alphax and bravox and charliex'] as const
    // Both calls wait for the word list. The first to go on shows a card, and the other only adds
    // to the queue, because a card is open.
    await Promise.all([suggester.handleEdit(...edit), suggester.handleEdit(...edit)])
    await suggester.handleEdit('we like delta', 'we like Deltax')
    // A card would take the place of the one before: each has its time.
    const shown = () => cards.map(({ subtitle }) => subtitle)
    expect(shown()).toEqual(['alpha → alphax'])
    suggester.handleAction(cards[0]!.actionId)
    expect(shown()).toEqual(['alpha → alphax', 'bravo → bravox'])
    vi.advanceTimersByTime(11_999)
    expect(cards).toHaveLength(2)
    vi.advanceTimersByTime(60_000)
    expect(shown()).toEqual(['alpha → alphax', 'bravo → bravox', 'charlie → charliex'])
    await suggester.handleEdit('we like echo', 'we like Echox')
    expect(cards).toHaveLength(4)
  })

  it('show nobody the words of the person before them, and ask them about their own', async () => {
    const { suggester, cards } = offer()
    await suggester.handleEdit('alpha and bravo', 'alphax and bravox')
    // Deliberately not awaited: the call has stopped at the word list when forget replaces the
    // offers, and on waking it finds that its own are no longer current and gives up.
    const late = suggester.handleEdit('we like delta', 'we like Deltax')
    suggester.forget()
    await late
    vi.advanceTimersByTime(60_000)
    // Bravo was still waiting behind alpha; had the queue or the timer survived, a second card
    // would have come within this minute.
    expect(cards).toHaveLength(1)
    expect(suggester.handleAction(cards[0]!.actionId)).toBe(false)
    // The new offers remember nothing of the old ones, so alpha may be offered again although it
    // was shown before.
    await suggester.handleEdit('alpha', 'alphax')
    expect(cards.map(({ subtitle }) => subtitle)).toEqual(['alpha → alphax', 'alpha → alphax'])
  })

  it.each([
    [{ ok: true, status: 200 }, 1, 0],
    [{ ok: false, status: 409 }, 0, 0],
    [{ ok: false, status: 500 }, 0, 1],
  ])('add a word when they are tapped: %j', async (result, created, toasts) => {
    const { suggester, cards, showToast, onEntryCreated } = offer({ result })
    await suggester.handleEdit(PASTED, 'call Wembrix now')
    expect(suggester.handleAction(cards[0]!.actionId)).toBe(true)
    // The first tap uses the offer up, so pressing twice creates one entry.
    expect(suggester.handleAction(cards[0]!.actionId)).toBe(false)
    await Promise.resolve()
    // With a single await the expectations would run before add has seen the result.
    await Promise.resolve()
    expect(onEntryCreated).toHaveBeenCalledTimes(created)
    expect(showToast).toHaveBeenCalledTimes(toasts)
  })
})
