import type { RuntimeClock, TimerHandle } from '../../shared/clock'
import type {
  TextAroundRangeRequest,
  TextAroundRangeResult,
  TextInsertionResult,
} from '../desktop/text/addon-types'
import type { PasteEdit } from '../ipc/notifications'
import {
  type CorrectionTracker,
  createCorrectionTracker,
  hasEdit,
  nextReadRange,
  observeRead,
} from './tracker'

const INITIAL_READ_DELAY_MS = 350
const POLL_INTERVAL_MS = 800
const READ_MARGIN_CHARS = 512
const MAX_WATCHED_TEXT_CHARS = 5000

interface WatchDeps {
  readTextAroundRange(request: TextAroundRangeRequest): TextAroundRangeResult
  onEdit(edit: PasteEdit): void
  clock: RuntimeClock
}

/** Looks after the last pasted text in another program: what its user puts right in it is reported once. */
export function createPasteCorrectionWatch({ readTextAroundRange, onEdit, clock }: WatchDeps) {
  let pending: TimerHandle | undefined
  let watch: { tracker: CorrectionTracker; timer: TimerHandle } | null = null

  const read = (range: TextAroundRangeRequest['range'], appBundleId: string): TextAroundRangeResult =>
    readTextAroundRange({ range, margin: READ_MARGIN_CHARS, appBundleId })

  /** Looks no longer; answers with what was seen until now. */
  function end(): CorrectionTracker | undefined {
    clock.clearTimeout(pending)
    pending = undefined
    clock.clearInterval(watch?.timer)
    const tracker = watch?.tracker
    watch = null
    return tracker
  }

  /** The edit of the paste before is reported before anything else is inserted. */
  function finalizePasteCorrectionWatch(): void {
    const tracker = end()
    if (!tracker || !hasEdit(tracker)) return
    const { baseline: original, lastObserved: edited, appBundleId } = tracker
    onEdit({ original, edited, appBundleId })
  }

  function tick(): void {
    if (!watch) return
    const { tracker } = watch
    const seen = read(nextReadRange(tracker), tracker.appBundleId)
    if (observeRead(tracker, seen, clock.now()) === 'finalize') finalizePasteCorrectionWatch()
  }

  return {
    finalizePasteCorrectionWatch,
    /** Whoever it was pasted for has left, and what they write now is nobody's business. */
    abandonPasteCorrectionWatch: () => void end(),
    startPasteCorrectionWatch({ success, range, appBundleId }: TextInsertionResult, text: string): void {
      finalizePasteCorrectionWatch()
      if (!success || !range || !appBundleId || !text || text.length > MAX_WATCHED_TEXT_CHARS) return
      pending = clock.setTimeout(() => {
        pending = undefined
        const paste = { range, appBundleId, text }
        const tracker = createCorrectionTracker(read(range, appBundleId), paste, clock.now())
        if (tracker) watch = { tracker, timer: clock.setInterval(tick, POLL_INTERVAL_MS) }
      }, INITIAL_READ_DELAY_MS)
    },
  }
}
