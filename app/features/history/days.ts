import type { SpeechHistoryItem } from '../../history/item'
import { dayGroupLabel } from '../../history/time'

export interface DayGroup {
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
    else groups.push({ label, items: [item] })
  }
  return groups
}
