import type { RescueSttSource } from '../../ipc/schemas/rescue-store'
import type { GrowingFile } from './files'

/** So much of a take is lost at most when the application or the computer dies while somebody speaks. */
const WRITE_EVERY_MS = 1000

export interface SpokenTake {
  transcriptionUid: string
  sttSource: RescueSttSource
  /** All that has been heard since this sample. */
  soundFrom(sample: number): Int16Array
}

export type SpokenFile = ReturnType<typeof createSpokenFile>

/** Writes a take to disk while it is spoken: the application may die before it saves the whole. */
export function createSpokenFile(deps: {
  clock: { setTimeout(run: () => void, ms: number): unknown }
  soundFrom: SpokenTake['soundFrom']
  /** Opens what the files lie in, which the first words shall not wait for. */
  prepare(): void
  /** Each is begun when the one before it takes no more, since its disk is full. */
  files: GrowingFile[]
}) {
  const files = [...deps.files]
  let written = 0
  let isOver = false
  let writing = Promise.resolve()

  /** A slow disk gets larger pieces, never two at once. */
  function writeSoon(): void {
    deps.clock.setTimeout(() => {
      writing = write()
    }, WRITE_EVERY_MS)
  }

  async function write(): Promise<void> {
    const [file] = files
    if (isOver || !file) return
    const sound = deps.soundFrom(written)
    try {
      deps.prepare()
      if (sound.length > 0) await file.append(sound)
      written += sound.length
      writeSoon()
    } catch {
      // A piece may be cut, and nothing behind it could be read: the next file begins with the first word.
      files.shift()
      written = 0
      await write()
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
      for (const file of deps.files) void writing.then(file.remove).catch(() => {})
    },
  }
}
