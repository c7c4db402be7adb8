import type { Native } from '../../../gjs/native'
import { clearUpAfter } from '../../../gjs/program/memory'

/**
 * Calls back before every frame of the widget's window for as long as the answer is true, then not at all: at
 * rest nothing runs. `wake` may be called at any time.
 */
export function createFrames(widget: Native, onFrame: (seconds: number, now: number) => boolean) {
  let last: number | null = null
  let running = false

  function wake(): void {
    if (running) return
    running = true
    last = null
    widget.add_tick_callback((_: unknown, clock: Native) => {
      clearUpAfter(10_000)
      const now = clock.get_frame_time() / 1_000_000
      const seconds = last === null ? 1 / 60 : now - last
      last = now
      running = onFrame(seconds, now)
      return running
    })
  }

  return { wake }
}
