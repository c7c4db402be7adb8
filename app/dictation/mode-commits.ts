// Quick toggling back and forth reaches the core as its final choice, or not at all.

import type { DisplayedMode } from './transcription-mode'

export const MODE_SWITCH_DEBOUNCE_MS = 400

/** Rejects when the core did not take the mode. A page that is leaving hears no answer any more. */
export type CommitMode = (
  mode: DisplayedMode,
  previousMode: DisplayedMode,
  isLeaving: boolean,
) => Promise<void>

export function createModeCommits() {
  let timer: ReturnType<typeof setTimeout> | undefined
  let queued: { mode: DisplayedMode; commit: CommitMode } | null = null
  let inFlight = false
  /** What the core was told last, and what was shown before the first toggle. */
  let engineMode: DisplayedMode | null = null
  let burstBaseline: DisplayedMode | null = null

  function settleIfIdle(): void {
    if (timer || queued || inFlight) return
    engineMode = null
    burstBaseline = null
  }

  function flush(isLeaving = false): void {
    timer = undefined
    if (inFlight) return
    if (!queued) return settleIfIdle()
    const { mode, commit } = queued
    const previous = engineMode ?? burstBaseline ?? mode
    queued = null
    engineMode = mode
    inFlight = true
    void commit(mode, previous, isLeaving)
      .catch(() => {
        engineMode = previous
      })
      .finally(() => {
        inFlight = false
        if (queued && !timer) flush()
        else settleIfIdle()
      })
  }

  return {
    /** The core may still hold another mode than the one that was chosen. */
    isPending: (): boolean => burstBaseline !== null,
    schedule(mode: DisplayedMode, previousMode: DisplayedMode, commit: CommitMode): void {
      burstBaseline ??= previousMode
      clearTimeout(timer)
      timer = undefined
      if (mode === (engineMode ?? burstBaseline)) {
        queued = null
        settleIfIdle()
        return
      }
      queued = { mode, commit }
      timer = setTimeout(flush, MODE_SWITCH_DEBOUNCE_MS)
    },
    /** The page is going: a choice that still waits is sent now. */
    flushNow(): void {
      if (!timer) return
      clearTimeout(timer)
      flush(true)
    },
  }
}

const commits = createModeCommits()
export const scheduleTranscriptionModeCommit = commits.schedule
export const isTranscriptionModeCommitPending = commits.isPending
window.addEventListener('pagehide', commits.flushNow)
