import type { Notifications } from '../../platform'
import type { Salvaged } from './salvage'

const REMIND_AFTER_MS = 3_600_000

export type HistoryNotices = ReturnType<typeof createHistoryNotices>

/** What people are told when something happens to their history, be a window open or not. */
export function createHistoryNotices(notifications: Notifications, now = Date.now) {
  let lastRefusal = Number.NEGATIVE_INFINITY

  return {
    onSalvaged: ({ takes, lost }: Salvaged) =>
      notifications.show({
        title: 'Your history was damaged and has been repaired',
        body:
          lost > 0
            ? `${lost} of ${takes + lost} takes could not be read any more. All others are safe.`
            : 'Every take is safe.',
      }),

    onRefusedWrite(): void {
      if (now() - lastRefusal < REMIND_AFTER_MS) return
      lastRefusal = now()
      notifications.show({
        title: 'Your history can’t be written to',
        body: 'What you dictate is inserted, but not kept. Is the disk full?',
      })
    },
  }
}
