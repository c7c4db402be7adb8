/*
 * Tests the two halves of dictionary corrections apart from each other: the watch that notices an
 * edit in a pasted text, and the suggester that turns an edit into cards. Both run on fake timers,
 * so minutes pass at once and the order of events is exact. The first half works on a string that
 * plays the text field, the second on arrays and mocks that collect cards, toasts and created
 * entries.
 */
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest'
import { createRuntimeClock } from '../../shared/clock'
import type { TextAroundRangeRequest } from '../desktop/text/addon-types'
import { createDictionaryCorrectionSuggester } from './suggester'
import { createPasteCorrectionWatch } from './watch'

const PASTED = 'call wembrik now'

describe('the watch over a pasted text', () => {
  beforeEach(() => void vi.useFakeTimers())
  afterEach(() => void vi.useRealTimers())

  // With the default surroundings the field is 32 characters long and the pasted text lies at
  // location 10 with length 16. Edits change only the field, so the watch learns of them by
  // reading.
  function paste(before = 'Dear Sam, ', after = ' Yours') {
    let field = before + PASTED + after
    const onEdit = vi.fn()
    // The answer is returned directly and not as a promise, which lets the tests advance the clock
    // without awaiting anything.
    const readTextAroundRange = ({ range, margin }: TextAroundRangeRequest) => {
      // Near the start of the field the margin would give a negative number, which slice would
      // count from the end.
      const windowStart = Math.max(0, range.location - margin)
      const end = range.location + range.length + margin
      return {
        success: true,
        text: field.slice(windowStart, end),
        windowStart,
        reachedEnd: end >= field.length,
      }
    }
    const watch = createPasteCorrectionWatch({ readTextAroundRange, onEdit, clock: createRuntimeClock() })
    const range = { location: before.length, length: PASTED.length }
    watch.startPasteCorrectionWatch({ success: true, range, appBundleId: 'editor' }, PASTED)
    return {
      watch,
      onEdit,
      edit(from: string, to: string) {
        field = field.replace(from, to)
      },
      wait: (ms: number) => vi.advanceTimersByTime(ms),
      edits: () => onEdit.mock.calls.map(([{ edited }]) => edited),
    }
  }

  it('reports what was put right once its user has left it alone', () => {
    const { edit, wait, edits } = paste()
    wait(1200)
    edit('wembrik', 'Wembr')
    wait(1000)
    edit('Wembr', 'Wembrix')
    // By now 1600 ms have passed since the second edit, which is still too soon. The next 2400 ms
    // make it 4000, and only the finished word is reported, not the halfway Wembr.
    wait(1600)
    expect(edits()).toEqual([])
    wait(2400)
    expect(edits()).toEqual(['call Wembrix now'])
    wait(600_000)
    expect(edits()).toHaveLength(1)
  })

  it.each([
    ['the next text comes', ({ watch }: ReturnType<typeof paste>) => watch.finalizePasteCorrectionWatch()],
    [
      'it can not be found any more',
      ({ edit, wait }: ReturnType<typeof paste>) => {
        // Taking away the ten characters in front moves the pasted text from location 10 to 0.
        edit('Dear Sam, ', '')
        wait(800)
      },
    ],
  ])('reports at once when %s', (_, happen) => {
    const pasted = paste()
    pasted.wait(1200)
    pasted.edit('wembrik', 'Wembrix')
    pasted.wait(800)
    happen(pasted)
    expect(pasted.edits()).toEqual(['call Wembrix now'])
  })

  it('looks no longer once whoever it was pasted for has left', () => {
    const { watch, edit, wait, edits } = paste()
    wait(1200)
    edit('wembrik', 'Wembrix')
    wait(800)
    watch.abandonPasteCorrectionWatch()
    expect(vi.getTimerCount()).toBe(0)
    // Finalizing would report a pending edit, as the test above shows, so the empty result proves
    // that abandoning discarded it.
    watch.finalizePasteCorrectionWatch()
    expect(edits()).toEqual([])
  })

  it('reports nothing of a text that was deleted, left alone, or is not where it was put', () => {
    const deleted = paste()
    deleted.wait(1200)
    deleted.edit(PASTED, '')
    deleted.wait(2400)
    const untouched = paste('', '')
    untouched.wait(200_000)
    const elsewhere = paste()
    // Three more characters in front, before the first wait, put the text at 13 while the watch
    // was given 10, so the later correction goes unreported.
    elsewhere.edit('Dear', 'My dear')
    elsewhere.wait(1200)
    elsewhere.edit('wembrik', 'Wembrix')
    elsewhere.wait(5000)
    expect([deleted, untouched, elsewhere].map(({ edits }) => edits().length)).toEqual([0, 0, 0])
    // All three watches share one fake clock, so this also shows that the untouched one has
    // stopped by itself.
    expect(vi.getTimerCount()).toBe(0)
  })
})

describe('the cards for corrections', () => {
  beforeEach(() => void vi.useFakeTimers())
  afterEach(() => void vi.useRealTimers())

  // words is what the dictionary already holds, and result is the backend's answer to each new
  // entry.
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
    // The same edit twice at once yields three cards in the end, not six.
    await Promise.all([suggester.handleEdit(...edit), suggester.handleEdit(...edit)])
    await suggester.handleEdit('we like delta', 'we like Deltax')
    // A card would take the place of the one before: each has its time.
    const shown = () => cards.map(({ subtitle }) => subtitle)
    expect(shown()).toEqual(['alpha → alphax'])
    suggester.handleAction(cards[0]!.actionId)
    expect(shown()).toEqual(['alpha → alphax', 'bravo → bravox'])
    // The tap started a new period for bravo, and one millisecond short of twelve seconds its card
    // still holds the place.
    vi.advanceTimersByTime(11_999)
    expect(cards).toHaveLength(2)
    vi.advanceTimersByTime(60_000)
    expect(shown()).toEqual(['alpha → alphax', 'bravo → bravox', 'charlie → charliex'])
    // Charlie's card has closed by now and nothing waits, so echo is shown at once, without a tap.
    await suggester.handleEdit('we like echo', 'we like Echox')
    expect(cards).toHaveLength(4)
  })

  // A 409 means the word is already there, so it brings neither a refresh nor a toast; other
  // failures bring a toast.
  it.each([
    [{ ok: true, status: 200 }, 1, 0],
    [{ ok: false, status: 409 }, 0, 0],
    [{ ok: false, status: 500 }, 0, 1],
  ])('add a word when they are tapped: %j', async (result, created, toasts) => {
    const { suggester, cards, showToast, onEntryCreated } = offer({ result })
    await suggester.handleEdit(PASTED, 'call Wembrix now')
    expect(suggester.handleAction(cards[0]!.actionId)).toBe(true)
    expect(suggester.handleAction(cards[0]!.actionId)).toBe(false)
    // The answer passes through the catch in add before add goes on, which takes two turns of the
    // microtask queue.
    await Promise.resolve()
    await Promise.resolve()
    expect(onEntryCreated).toHaveBeenCalledTimes(created)
    expect(showToast).toHaveBeenCalledTimes(toasts)
  })
})
