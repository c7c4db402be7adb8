/*
 * Checks the order, the filter and the choice of cards for the grid of styles through plain
 * function calls, without rendering. Each case builds tones with only the fields it needs and
 * joins the resulting names into a short string, so that an expectation reads as an order. The
 * current time is passed in, so the cases about age give the same result whenever they run.
 */
import { expect, it } from 'vitest'
import type { ToneWithApps } from '../../../../shared/tones/catalogue'
import { chooseCards, filterTones, findNewTones, NEW_STYLE_WINDOW_MS, orderTones } from './arrange'

const NOW = Date.parse('2026-03-02T12:00:00Z')
/**
 * The uid is the label, so labels must differ within one list.
 */
const tone = (label: string, fields: Partial<ToneWithApps> = {}) =>
  ({ uid: label, label, description: '', source: 'custom', createdAt: null, ...fields }) as ToneWithApps
const labels = (tones: ToneWithApps[]) => tones.map(({ label }) => label).join(' ')

it('shows what is new first, then what was changed last, then the default styles', () => {
  const hoursAgo = (hours: number) => new Date(NOW - hours * 3_600_000).toISOString()
  const tones = [
    tone('zest', { source: 'system' }),
    tone('Basic', { source: 'system' }),
    tone('éclair', { updatedAt: null }),
    tone('Dull', { updatedAt: 'never' }),
    tone('older', { createdAt: hoursAgo(25), updatedAt: hoursAgo(3) }),
    tone('later', { updatedAt: NOW - 1000 }),
    tone('new', { createdAt: hoursAgo(23) }),
    tone('newest', { createdAt: NOW, source: 'system' }),
  ]
  // "older" was made 25 hours ago, outside the window, so its change 3 hours ago places it after
  // "later". The text "never" is no date and counts as no time, which leaves Dull and éclair to
  // their names.
  expect(labels(orderTones(tones, findNewTones(tones, NOW)))).toBe(
    'newest new later older Dull éclair Basic zest',
  )
  // A style exactly as old as the window still counts as new.
  expect(findNewTones([tone('edge', { createdAt: NOW - NEW_STYLE_WINDOW_MS })], NOW).size).toBe(1)
})

it('finds styles by name, prompt, tag and origin', () => {
  const tones = [
    tone('Mail', { description: 'With a greeting', tag: 'email' }),
    tone('Own'),
    tone('Neutral', { source: 'system' }),
  ]
  const find = (searchQuery: string, tagFilter = 'all') =>
    labels(filterTones(tones, { searchQuery, tagFilter }, new Map()))
  expect([
    find(' GREET '),
    find('custom'),
    find('system'),
    find('', 'default'),
    find('own', 'email'),
  ]).toEqual(['Mail', 'Mail Own', 'Neutral', 'Neutral', ''])
})

it('shows nine cards at first, and on the tour always the style that was made on it', () => {
  const tones = [...'abcdefghijkl'].map((label) => tone(label))
  const choose = (count: number, showsAll: boolean, tour: { createdUid: string | null } | null = null) => {
    const { cards, offersCreate } = chooseCards(tones.slice(0, count), { showsAll, tour })
    return cards.map(({ label }) => label).join('') + (offersCreate ? '+' : '')
  }
  expect([choose(9, false), choose(10, false), choose(10, true)]).toEqual([
    'abcdefghi+',
    'abcdefghi',
    'abcdefghij+',
  ])
  for (const showsAll of [false, true]) {
    // The style k is the eleventh, so it takes the ninth place and i gives way.
    expect(choose(12, showsAll, { createdUid: 'k' })).toBe('abcdefghk+')
    expect(choose(12, showsAll, { createdUid: null })).toBe('abcdefghi+')
  }
})
