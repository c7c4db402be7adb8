import { createListeners } from '../listeners'
import type { AppWindow } from '../window'

/** How long a page may hold up the end of the application. */
const CLOSE_FORCE_AFTER_MS = 3000
/** How long the last listeners may. */
const LAST_WORK_MS = 1000

/** The end of the application, in its order. */
export function createQuit({ windows, end }: { windows: () => AppWindow[]; end(): void }) {
  const beforeQuit = createListeners()
  const willQuit = createListeners()
  const lastWork: Promise<unknown>[] = []
  let quitting = false

  function finish(): void {
    if (!quitting) return
    quitting = false
    willQuit.emit()
    if (lastWork.length === 0) return end()
    const limit = new Promise((late) => setTimeout(late, LAST_WORK_MS))
    void Promise.race([Promise.allSettled(lastWork), limit]).then(end)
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
      beforeQuit.emit()
      if (windows().length === 0) return finish()

      const forced = setTimeout(() => {
        for (const window of windows()) window.destroy()
      }, CLOSE_FORCE_AFTER_MS)
      for (const window of windows()) {
        window.onClosed(() => {
          if (windows().length > 0) return
          clearTimeout(forced)
          finish()
        })
        window.close()
      }
    },
  }
}
export type Quit = ReturnType<typeof createQuit>
