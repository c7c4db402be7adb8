import { useEffect } from 'react'
import type { SpeechHistoryItem } from '../../history/item'
import { dayGroupLabel } from '../../history/time'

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

/** Two moments under the same text have the same "Today". */
const presentDay = (): string => {
  const now = new Date()
  return `${now.toDateString()} ${now.getTimezoneOffset()}`
}

/**
 * Overnight "Today" becomes "Yesterday", and so it may in another time zone: whoever comes back to the window that was left
 * open finds it so.
 */
export function useNewDay(refresh: () => unknown): void {
  useEffect(() => {
    let day = presentDay()
    const look = () => {
      const now = presentDay()
      if (day === now) return
      day = now
      void refresh()
    }
    window.addEventListener('focus', look)
    return () => window.removeEventListener('focus', look)
  }, [refresh])
}
