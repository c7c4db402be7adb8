// When a hidden main window is taken down. Pure: what happened and where the window stands give the next phase.

/** "parked": hidden, and taken down once nothing needs it. "closing": asked to close for that reason. */
export type WindowPhase = 'none' | 'open' | 'parked' | 'closing'

export type LifecycleEvent =
  | { type: 'created'; hidden: boolean }
  | { type: 'shown' }
  | { type: 'hidden' }
  | { type: 'grace-elapsed'; blocker: DestroyBlocker | null }
  | { type: 'closed' }

type LifecycleEffect = 'start-timer' | 'stop-timer' | 'close-window' | null

interface LifecycleStep {
  phase: WindowPhase
  effect: LifecycleEffect
}

const OPEN: LifecycleStep = { phase: 'open', effect: 'stop-timer' }
const PARKED: LifecycleStep = { phase: 'parked', effect: 'start-timer' }

export function stepWindowLifecycle(phase: WindowPhase, event: LifecycleEvent): LifecycleStep {
  switch (event.type) {
    case 'created':
      return event.hidden ? PARKED : OPEN
    case 'closed':
      return { phase: 'none', effect: 'stop-timer' }
    case 'shown':
      return phase === 'open' || phase === 'parked' ? OPEN : { phase, effect: null }
    case 'hidden':
      return phase === 'open' ? PARKED : { phase, effect: null }
    case 'grace-elapsed':
      if (phase !== 'parked') return { phase, effect: null }
      return event.blocker ? PARKED : { phase: 'closing', effect: 'close-window' }
  }
}

interface DestroyBlockerInputs {
  quitting: boolean
  window: 'hidden' | 'minimized' | 'visible'
  runtimeActive: boolean
  /** The page's link to the dictation runtime has announced itself. */
  pageReady: boolean
  dictationBusy: boolean
  rendererHolds: readonly string[]
  updateDownloading: boolean
}

export type DestroyBlocker =
  | 'quitting'
  | 'window-open'
  | 'runtime-inactive'
  | 'renderer-not-ready'
  | 'dictation-busy'
  | 'renderer-busy'
  | 'update-downloading'

/** The first reason to keep a parked window, if there is one. */
export function destroyBlocker(now: DestroyBlockerInputs): DestroyBlocker | null {
  if (now.quitting) return 'quitting'
  if (now.window !== 'hidden') return 'window-open'
  // While the runtime is inactive the page handles the widget's commands.
  if (!now.runtimeActive) return 'runtime-inactive'
  if (!now.pageReady) return 'renderer-not-ready'
  if (now.dictationBusy) return 'dictation-busy'
  if (now.rendererHolds.length > 0) return 'renderer-busy'
  if (now.updateDownloading) return 'update-downloading'
  return null
}
