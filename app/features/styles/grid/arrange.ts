// Which styles the grid shows, and in which order.

import { DAY_MS } from '../../../../shared/durations'
import type { ToneWithApps } from '../../../../shared/tones/catalogue'
import { resolveToneTagKey, type TagIndex, TONE_TAG_ALL } from '../tags'

export const NEW_STYLE_WINDOW_MS = DAY_MS
/** How many styles are shown before somebody presses "Show more". */
export const INITIAL_VISIBLE_TONES = 9

type RawTime = ToneWithApps['createdAt']

function toneTimestampMs(raw: RawTime): number | null {
  const time = typeof raw === 'string' ? Date.parse(raw) : raw
  return Number.isFinite(time) ? time : null
}

const byToneLabel = (a: ToneWithApps, b: ToneWithApps): number =>
  a.label.localeCompare(b.label, undefined, { sensitivity: 'base' })

/** Sorts the latest first and those without a time last; where the times are equal, the names decide. */
const latestFirst =
  (timeOf: (tone: ToneWithApps) => RawTime) =>
  (a: ToneWithApps, b: ToneWithApps): number => {
    const [first, second] = [toneTimestampMs(timeOf(a)), toneTimestampMs(timeOf(b))]
    if (first === second) return byToneLabel(a, b)
    return (second ?? -Infinity) - (first ?? -Infinity)
  }

export function findNewTones(tones: readonly ToneWithApps[], now: number): ReadonlySet<string> {
  const isNew = ({ createdAt }: ToneWithApps) =>
    (toneTimestampMs(createdAt) ?? -Infinity) >= now - NEW_STYLE_WINDOW_MS
  return new Set(tones.filter(isNew).map(({ uid }) => uid))
}

/** Puts new styles first, then those that the user has made, then those that came with the account. */
export function orderTones(tones: readonly ToneWithApps[], newUids: ReadonlySet<string>): ToneWithApps[] {
  const isDefault = ({ source }: ToneWithApps) => source === 'system'
  const known = tones.filter(({ uid }) => !newUids.has(uid))
  return [
    ...tones.filter(({ uid }) => newUids.has(uid)).sort(latestFirst(({ createdAt }) => createdAt)),
    ...known.filter((tone) => !isDefault(tone)).sort(latestFirst(({ updatedAt }) => updatedAt)),
    ...known.filter(isDefault).sort(byToneLabel),
  ]
}

export interface ToneFilter {
  searchQuery: string
  /** A tag, or "all". */
  tagFilter: string
}

export function filterTones(
  tones: readonly ToneWithApps[],
  { searchQuery, tagFilter }: ToneFilter,
  tags: TagIndex,
): ToneWithApps[] {
  const wanted = searchQuery.trim().toLowerCase()
  return tones.filter((tone) => {
    const tag = resolveToneTagKey(tone, tags)
    if (tagFilter !== TONE_TAG_ALL && tag !== tagFilter) return false
    return [tone.label, tone.description, tag, tone.source ?? ''].some((text) =>
      text.toLowerCase().includes(wanted),
    )
  })
}

interface CardChoice {
  showsAll: boolean
  /** Is there during the tour's step about styles, with the style that was made in it, if there is one yet. */
  tour: { createdUid: string | null } | null
}

/** The styles that get a card, and whether the card that makes a new one stands after them. */
export function chooseCards(found: readonly ToneWithApps[], { showsAll, tour }: CardChoice) {
  const visible = showsAll ? found : found.slice(0, INITIAL_VISIBLE_TONES)
  if (!tour) return { cards: visible, offersCreate: visible.length === found.length }
  const created = found.find(({ uid }) => uid === tour.createdUid)
  const others = visible.filter((tone) => tone !== created)
  return {
    cards: created
      ? [...others.slice(0, INITIAL_VISIBLE_TONES - 1), created]
      : others.slice(0, INITIAL_VISIBLE_TONES),
    offersCreate: true,
  }
}
