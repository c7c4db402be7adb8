import type { RescueInput, RescuePort } from '../ports'

export type RescueCopy = ReturnType<typeof createRescueCopy>

/**
 * The recording of one take, kept on disk until its words are safe. While it is marked as in flight, History knows
 * that the take may still finish by itself.
 */
export function createRescueCopy(rescue: RescuePort, transcriptionUid: string) {
  let saved: ReturnType<RescuePort['save']> | null = null
  let marked = false

  return {
    keep(take: Omit<RescueInput, 'transcriptionUid'>): void {
      marked = true
      rescue.markInFlight(transcriptionUid)
      saved = rescue.save({ ...take, transcriptionUid })
    },
    isKept: () => saved !== null,
    kept: async () => saved ?? 'nothing_to_save',
    /** The take is over; History offers what was kept. */
    release(): void {
      if (marked) rescue.clearInFlight(transcriptionUid)
      marked = false
    },
    /** The take's row takes the recording's place, once it is really there. */
    async replaceBy(rowStored: Promise<boolean>): Promise<void> {
      marked = false
      if (!(await rowStored)) return rescue.clearInFlight(transcriptionUid)
      await rescue.deleteByTranscriptionUid(transcriptionUid)
      rescue.clearInFlightAfterRefresh(transcriptionUid)
    },
  }
}
