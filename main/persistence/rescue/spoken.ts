import type { RescueSttSource } from '../../ipc/schemas/rescue-store'

/** So much of a take is lost at most when the application or the computer dies while somebody speaks. */
const WRITE_EVERY_MS = 1000

export interface SpokenTake {
  transcriptionUid: string
  sttSource: RescueSttSource
  /** All that has been heard since this sample. */
  soundFrom(sample: number): Int16Array
}

export type SpokenFile = ReturnType<typeof createSpokenFile>

/** Writes down what somebody is saying, for the case that nobody is left to save it. */
export function createSpokenFile(deps: {
  clock: { setTimeout(run: () => void, ms: number): unknown }
  soundFrom: SpokenTake['soundFrom']
  append(sound: Int16Array): Promise<void>
  remove(): void
}) {
  let written = 0
  let isOver = false
  let writing = Promise.resolve()

  /** A slow disk gets larger pieces, never two at once. */
  function writeSoon(): void {
    deps.clock.setTimeout(() => {
      if (!isOver) writing = write()
    }, WRITE_EVERY_MS)
  }

  async function write(): Promise<void> {
    const sound = deps.soundFrom(written)
    try {
      if (sound.length > 0) await deps.append(sound)
      written += sound.length
      writeSoon()
    } catch {
      // The disk may be full, and a piece cut: nothing behind it could be read.
    }
  }

  function stop(): void {
    isOver = true
  }

  writeSoon()
  return {
    /** The take is about to be saved as a whole. */
    stop,
    /** Only a crash leaves it behind. */
    remove(): void {
      stop()
      void writing.then(deps.remove).catch(() => {})
    },
  }
}
