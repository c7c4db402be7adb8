// What somebody does most, told from the figures of single days.

import type { ActivityDay, DayTopApp } from './answers'

/** Finds the thing with the highest count in sum. Of two with the same sum, it is the one that was seen last. */
function findMost<T extends { count: number }>(things: T[], nameOf: (thing: T) => string): T | null {
  const totals = new Map<string, number>()
  let best: T | null = null
  let bestTotal = 0
  for (const thing of things) {
    const name = nameOf(thing)
    const total = (totals.get(name) ?? 0) + thing.count
    totals.set(name, total)
    if (total >= bestTotal) [best, bestTotal] = [thing, total]
  }
  return best
}

const present = <T>(value: T | null): value is T => value !== null

export const findMostUsedApp = (days: ActivityDay[]): DayTopApp | null =>
  findMost(days.map(({ topApp }) => topApp).filter(present), ({ packageId, domain }) =>
    JSON.stringify([packageId, domain ?? '']),
  )

/** A part of the day, in hours from 0 to 23. */
export interface TimeWindow {
  startHour: number
  endHour: number
}

export function findActiveTimeWindow(days: ActivityDay[]): TimeWindow | null {
  const peaks = days
    .map(({ peak }) => peak)
    .filter(present)
    .filter(({ count }) => count > 0)
    .map(({ startHour, endHour, count }) => ({ startHour: startHour % 24, endHour: endHour % 24, count }))
  const most = findMost(peaks, ({ startHour, endHour }) => `${startHour}-${endHour}`)
  return most && { startHour: most.startHour, endHour: most.endHour }
}

/** Whether the middle of the window lies between six in the morning and six in the evening. */
export function isDaytimeWindow({ startHour, endHour }: TimeWindow): boolean {
  const length = (endHour - startHour + 24) % 24 || 24
  const middle = (startHour + length / 2) % 24
  return middle >= 6 && middle < 18
}

const formatHour = (hour: number): string => `${hour % 12 || 12} ${hour < 12 ? 'AM' : 'PM'}`
export const formatActiveTimeWindow = ({ startHour, endHour }: TimeWindow): string =>
  `${formatHour(startHour)} – ${formatHour(endHour)}`
