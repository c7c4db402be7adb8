import { createListeners } from '../listeners'
import type { AppWindow } from '../window'

/**
 * How long the end of the application may take altogether. Nobody sees a window by then, and on a busy computer the
 * pages need their time to say what was chosen last.
 */
export const END_WITHIN_MS = 15_000

/** The end of the application, in its order. */
export function createQuit({ windows, end }: { windows: () => AppWindow[]; end(): void }) {
  const beforeQuit = createListeners()
  const willQuit = createListeners()
  const lastWork: Promise<unknown>[] = []
  let quitting = false
  let limit: NodeJS.Timeout | undefined

  function endNow(): void {
    if (!limit) return
    clearTimeout(limit)
    limit = undefined
    end()
  }

  function finish(): void {
    if (!quitting || windows().length > 0) return
    quitting = false
    willQuit.emit()
    if (lastWork.length === 0) return endNow()
    void Promise.allSettled(lastWork).then(endNow)
  }

  /** Ends the application without waiting any longer for those who still have something to do. */
  function finishLate(): void {
    for (const window of windows()) window.destroy()
    endNow()
  }

  return {
    onBeforeQuit: beforeQuit.add,
    onWillQuit: (listener: () => unknown) =>
      willQuit.add(() => {
        const work = listener()
        if (work instanceof Promise) lastWork.push(work)
      }),
    isUnderWay: () => quitting,
    quit(): void {
      if (quitting) return
      quitting = true
      limit = setTimeout(finishLate, END_WITHIN_MS)
      beforeQuit.emit()
      if (windows().length === 0) return finish()
      for (const window of windows()) {
        window.onClosed(finish)
        window.hide()
        window.close()
      }
    },
  }
}
