import { useEffect } from 'react'
import type { SpeechHistoryItem } from '../../history/item'
import { dayGroupLabel, sameCalendarDay } from '../../history/time'

export interface DayGroup {
  /** Stays the same while takes come and go. */
  key: string
  label: string
  items: SpeechHistoryItem[]
}

/** In the order of the list: only neighbours share a group. */
export function groupHistoryByDay(items: SpeechHistoryItem[]): DayGroup[] {
  const groups: DayGroup[] = []
  for (const item of items) {
    const label = dayGroupLabel(item.created)
    const group = groups.at(-1)
    if (group?.label === label) group.items.push(item)
    else groups.push({ key: new Date(item.created).toDateString(), label, items: [item] })
  }
  return groups
}

/** Overnight "Today" becomes "Yesterday": whoever comes back to the window that was left open finds it so. */
export function useNewDay(refresh: () => unknown): void {
  useEffect(() => {
    let day = new Date()
    const look = () => {
      const now = new Date()
      if (sameCalendarDay(day, now)) return
      day = now
      void refresh()
    }
    window.addEventListener('focus', look)
    return () => window.removeEventListener('focus', look)
  }, [refresh])
}
