import type { TimerHandle } from '../../../shared/clock'
import { MINUTE_MS } from '../../../shared/durations'
import { resolveActiveConfirmIntervalMinutes } from '../../../shared/settings/widget'
import { ACTIVE_CONFIRM_FOOTER, ACTIVE_CONFIRM_TOAST } from '../texts/texts'
import type { DictationControllerContext } from './context'

/** "Still dictating?", once the widget has looked like recording for the time that the user chose. */
export function createReminder({ deps, presenter }: DictationControllerContext) {
  const { accountData, clock } = deps
  let waitingFor: number | null = null
  let timer: TimerHandle | undefined

  function set(minutes: number | null): void {
    if (minutes === waitingFor) return
    waitingFor = minutes
    clock.clearTimeout(timer)
    presenter.closeReminder()
    if (minutes !== null) timer = clock.setTimeout(remind, minutes * MINUTE_MS)
  }

  const remind = () =>
    presenter.showDialog(ACTIVE_CONFIRM_TOAST, {
      footerText: ACTIVE_CONFIRM_FOOTER,
      reminderMode: true,
      persist: true,
    })

  return {
    /** Called at each render. */
    watch(): void {
      const minutes = resolveActiveConfirmIntervalMinutes(
        accountData.get().account?.activeConfirmIntervalMinutes,
      )
      set(presenter.phase() === 'recording' ? minutes : null)
    },
    dispose: () => set(null),
  }
}
