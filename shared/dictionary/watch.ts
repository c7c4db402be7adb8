import type { RuntimeClock, TimerHandle } from '../clock'
import { MINUTE_MS } from '../durations'
import { detectDictionaryCorrections } from './correction'
import {
  type CorrectionTracker,
  createCorrectionTracker,
  type FieldLook,
  finishedText,
  isSettled,
  markReported,
  nextReadRange,
  observeRead,
} from './tracker'

const INITIAL_READ_DELAY_MS = 350
const POLL_INTERVAL_MS = 800
/** A program that is slow to answer is asked less often: it spends no more than this share of its time on it. */
const MOST_OF_ITS_TIME = 1 / 20
/** How long a text is watched while its field is in front, and how long a field behind is waited for. */
const WATCH_MAX_AGE_MS = 3 * MINUTE_MS
const MAX_REST_MS = 10 * MINUTE_MS
const MAX_WATCHED_TEXT_CHARS = 5000

interface WatchedText {
  text: string
  range: { location: number; length: number }
  /** Reads the text of the field around this range. */
  look(range: { location: number; length: number }, isFirst: boolean): Promise<FieldLook>
}

interface Watch {
  paste: WatchedText
  tracker: CorrectionTracker | null
  timer?: TimerHandle
  lookedAt: number
  /** How long the field was in front, and how long behind. */
  age: number
  rest: number
}

/** Looks after the text that was last put into a field, and reports what its user puts right in it. */
export function createEditWatch(clock: RuntimeClock, onEdit: (original: string, edited: string) => void) {
  let watch: Watch | null = null

  function stop(): Watch | null {
    const ended = watch
    clock.clearTimeout(ended?.timer)
    watch = null
    return ended
  }

  /** There is no more time to wait: what was seen until now is reported. */
  function finish(isGone = false): void {
    const tracker = stop()?.tracker
    if (!tracker) return
    const edited = finishedText(tracker, isGone)
    if (detectDictionaryCorrections(tracker.baseline, edited).length > 0) onEdit(tracker.baseline, edited)
  }

  function reportWhenSettled(tracker: CorrectionTracker, now: number, isBehind: boolean): void {
    if (!isSettled(tracker, now, isBehind)) return
    markReported(tracker)
    onEdit(tracker.baseline, tracker.lastObserved)
  }

  async function look(current: Watch): Promise<void> {
    const askedAt = clock.now()
    const { paste, tracker } = current
    const seen = await paste.look(tracker ? nextReadRange(tracker) : paste.range, !tracker)
    if (watch !== current) return

    const now = clock.now()
    const passed = now - current.lookedAt
    current.lookedAt = now
    if (seen === 'behind') current.rest += passed
    else current.age += passed

    if (tracker) {
      if (typeof seen !== 'string' && observeRead(tracker, seen, now) === 'gone') return finish(true)
      reportWhenSettled(tracker, now, seen === 'behind')
    } else if (typeof seen !== 'string') {
      current.tracker = createCorrectionTracker(seen, paste.range, paste.text, now)
      if (!current.tracker) return void stop()
    }
    if (current.age > WATCH_MAX_AGE_MS || current.rest > MAX_REST_MS) return finish()
    lookAgainIn(current, Math.max(POLL_INTERVAL_MS, (now - askedAt) / MOST_OF_ITS_TIME))
  }

  function lookAgainIn(current: Watch, ms: number): void {
    current.timer = clock.setTimeout(() => void look(current).catch(stop), ms)
  }

  return {
    start(paste: WatchedText): void {
      finish()
      if (!paste.text || paste.text.length > MAX_WATCHED_TEXT_CHARS) return
      watch = { paste, tracker: null, lookedAt: clock.now(), age: 0, rest: 0 }
      lookAgainIn(watch, INITIAL_READ_DELAY_MS)
    },
    finish: () => finish(),
    /** Ends the watch without a report. */
    abandon: () => void stop(),
  }
}
