import type { Notifications } from '../../platform'
import { steadyNow } from '../../shared/clock'
import { HOUR_MS } from '../../shared/durations'
import type { Salvaged } from './salvage'

const REMIND_AFTER_MS = HOUR_MS

export type HistoryNotices = ReturnType<typeof createHistoryNotices>

/** What people are told when something happens to their history, be a window open or not. */
export function createHistoryNotices(notifications: Notifications) {
  let lastRefusal = Number.NEGATIVE_INFINITY

  return {
    onSalvaged: (salvaged: Salvaged) =>
      notifications.show({
        title: 'Your history was damaged and has been repaired',
        body: describeLoss(salvaged),
      }),

    onRefusedWrite(): void {
      if (steadyNow() - lastRefusal < REMIND_AFTER_MS) return
      lastRefusal = steadyNow()
      notifications.show({
        title: "Your history can't be written to",
        body: "What you dictate is inserted, but isn't in your history yet. Is the disk full?",
      })
    },
  }
}

function describeLoss({ takes, lost }: Salvaged): string {
  if (lost === 0) return 'Every take is safe.'
  if (lost) return `${lost} of ${takes + lost} takes could not be read any more. All others are safe.`
  return takes > 0 ? `${takes} takes could still be read.` : 'No earlier take could be read any more.'
}
