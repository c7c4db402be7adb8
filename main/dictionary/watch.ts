import type { RuntimeClock } from '../../shared/clock'
import type { FieldLook } from '../../shared/dictionary/tracker'
import { createEditWatch } from '../../shared/dictionary/watch'
import type {
  TextAroundRangeRequest,
  TextAroundRangeResult,
  TextInsertionResult,
} from '../desktop/text/addon-types'
import type { PasteEdit } from '../ipc/notifications'

const READ_MARGIN_CHARS = 512

interface WatchDeps {
  readTextAroundRange(request: TextAroundRangeRequest): Promise<TextAroundRangeResult>
  onEdit(edit: PasteEdit): void
  clock: RuntimeClock
}

function asLook({ text, windowStart = 0, reachedEnd, caret, error }: TextAroundRangeResult): FieldLook {
  if (text !== undefined) return { text, start: windowStart, reachedEnd: reachedEnd === true, caret }
  return error === 'NOT_IN_FRONT' ? 'behind' : 'not read'
}

/** Looks after the last pasted text in another program. */
export function createPasteCorrectionWatch({ readTextAroundRange, onEdit, clock }: WatchDeps) {
  let pastedInto = ''
  const watch = createEditWatch(clock, (original, edited) =>
    onEdit({ original, edited, appBundleId: pastedInto }),
  )

  return {
    /** What was put right in the paste before is reported before anything else is inserted. */
    finalizePasteCorrectionWatch: watch.finish,
    /** Ends the watch without a report: its user has signed out. */
    abandonPasteCorrectionWatch: watch.abandon,
    startPasteCorrectionWatch({ success, range, appBundleId }: TextInsertionResult, text: string): void {
      watch.finish()
      if (!success || !range || !appBundleId) return
      pastedInto = appBundleId
      const look = async (around: typeof range, isFirst: boolean) =>
        asLook(
          await readTextAroundRange({
            range: around,
            margin: READ_MARGIN_CHARS,
            appBundleId,
            isSameField: !isFirst,
          }),
        )
      watch.start({ text, range, look })
    },
  }
}
