// Saves a choice between Pro and Basic. The core has heard of each one at once, since the next take goes by it. The
// account hears only of the last one, when the toggling has stopped, or of none when it ended where it began.

import type { DisplayedMode } from './transcription-mode'

const MODE_SWITCH_DEBOUNCE_MS = 400

export type SaveMode = (mode: DisplayedMode, previousMode: DisplayedMode) => void

export function createModeCommits() {
  let timer: ReturnType<typeof setTimeout> | undefined
  let burst: { from: DisplayedMode; to: DisplayedMode; save: SaveMode } | null = null

  function flush(): void {
    clearTimeout(timer)
    const ended = burst
    burst = null
    if (ended && ended.to !== ended.from) ended.save(ended.to, ended.from)
  }

  return {
    schedule(mode: DisplayedMode, previousMode: DisplayedMode, save: SaveMode): void {
      burst = { from: burst?.from ?? previousMode, to: mode, save }
      clearTimeout(timer)
      timer = setTimeout(flush, MODE_SWITCH_DEBOUNCE_MS)
    },
    /** Sends a choice that still waits, because the page is going. */
    flush,
  }
}

const commits = createModeCommits()
export const scheduleTranscriptionModeCommit = commits.schedule
window.addEventListener('pagehide', commits.flush)
