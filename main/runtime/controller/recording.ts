import { randomUUID } from 'node:crypto'
import type { TimerHandle } from '../../../shared/clock'
import type { DictationStopResult, RescueReason, TranscriptionMode } from '../../ipc/schemas'
import type { DictationControllerDeps } from '../ports'

/** So much of a take is lost at most when the application or the computer dies while somebody speaks. */
const COPY_EVERY_MS = 10_000

export type Recording = ReturnType<typeof createRecording>

/**
 * Sound and words of one take, copied to disk while it is spoken and kept there until its text is safe. As long as
 * it is marked as in flight, History knows that the take may still finish by itself.
 */
export function createRecording(
  { clock, engine, rescue }: Pick<DictationControllerDeps, 'clock' | 'engine' | 'rescue'>,
  mode: TranscriptionMode,
) {
  const uid = `local-${randomUUID()}`
  let saved: ReturnType<typeof rescue.save> | null = null
  let marked = false
  let timer: TimerHandle | undefined

  function copy({ text, audio }: DictationStopResult, reason?: RescueReason): void {
    marked = true
    rescue.markInFlight(uid)
    saved = rescue.save({
      audio,
      reason: reason ?? (text.trim() ? 'session_backup' : 'empty_transcript'),
      // A recording made in Basic never goes to the cloud, not even to be recovered.
      sttSource: mode === 'soniox' ? 'soniox' : 'local',
      transcriptSnapshot: text,
      transcriptionUid: uid,
    })
  }

  /** What the engine has now, for when it has not answered a stop. */
  const heardSoFar = (): DictationStopResult => ({
    text: engine.getState().transcriptCombined,
    incomplete: true,
    audio: engine.getCapturedAudio(),
  })

  function release(): void {
    clock.clearInterval(timer)
    if (marked) rescue.clearInFlight(uid)
    marked = false
  }

  return {
    uid,
    heardSoFar,
    /** While somebody speaks. */
    copyNowAndThen(): void {
      clock.clearInterval(timer)
      timer = clock.setInterval(() => copy(heardSoFar()), COPY_EVERY_MS)
    },
    /** In the place of earlier copies, and the last one that is made by itself. */
    keep(heard = heardSoFar(), reason?: RescueReason): void {
      clock.clearInterval(timer)
      copy(heard, reason)
    },
    kept: async () => saved ?? 'nothing_to_save',
    /** The take is over; History offers what was kept. */
    release,
    /** There is nothing in it that anybody wants. */
    drop(): void {
      if (saved) void rescue.deleteByTranscriptionUid(uid)
      saved = null
      release()
    },
    /** The take's row takes the recording's place, once it is really there. */
    async replaceBy(rowStored: Promise<boolean>): Promise<void> {
      marked = false
      if (!(await rowStored)) return rescue.clearInFlight(uid)
      await rescue.deleteByTranscriptionUid(uid)
      rescue.clearInFlightAfterRefresh(uid)
    },
  }
}
