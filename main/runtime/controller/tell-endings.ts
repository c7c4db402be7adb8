import type { DictationControllerContext } from './context'
import { isSpoken } from './take'

export type Endings = ReturnType<typeof createEndings>

/**
 * Tells the user how takes ended. The widget shows the take that is being spoken, or whose text is on its way: what
 * there is to say of earlier ones waits until that is over.
 */
export function createEndings(ctx: DictationControllerContext) {
  const { engine, system } = ctx.deps
  let untold: (() => void)[] = []
  let isHeldByLock = false

  function settle(): void {
    if (ctx.s.awaited || isSpoken(ctx.engineState().status) || ctx.jobs.isStopping()) return
    // A card with what was said would come up above the locked screen.
    isHeldByLock = system.isLocked()
    if (isHeldByLock) return
    ctx.tones.showDefault()
    engine.reset()
    const endings = untold
    untold = []
    for (const tell of endings) tell()
  }

  return {
    /** Ends a take, and tells the user how as soon as it is its turn. */
    end(tell?: () => void): void {
      if (tell) untold.push(tell)
      settle()
    },
    unlocked(): void {
      if (isHeldByLock) settle()
    },
    dispose(): void {
      untold = []
      isHeldByLock = false
    },
  }
}
