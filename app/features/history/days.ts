import { useEffect } from 'react'
import type { SpeechHistoryItem } from '../../history/item'
import { dayGroupLabel } from '../../history/time'

export interface DayGroup {
  /** Identifies the day's group, and stays the same while takes come and go. */
  key: string
  label: string
  items: SpeechHistoryItem[]
}

/** Groups the takes of a list by their days, without changing their order: only neighbours share a group. */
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

/** The day and the time zone. While this text stays the same, "Today" is the same day. */
const presentDay = (): string => {
  const now = new Date()
  return `${now.toDateString()} ${now.getTimezoneOffset()}`
}

/**
 * Reads the list again when its days have other names, as when "Today" becomes "Yesterday" overnight or in another
 * time zone. It does so when somebody comes back to the window.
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
