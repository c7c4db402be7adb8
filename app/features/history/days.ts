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
