import { randomBytes } from 'node:crypto'
import {
  closeSync,
  fstatSync,
  linkSync,
  mkdirSync,
  openSync,
  readdirSync,
  readFileSync,
  readSync,
  renameSync,
  rmSync,
  writeFileSync,
} from 'node:fs'
import { appendFile } from 'node:fs/promises'
import { join } from 'node:path'
import type { Encryption } from '../../../platform'
import { pcmBufferToInt16, pcmBytes } from '../../../shared/speech/samples'
import {
  decodeRescueAudio,
  decodeRescueMetadata,
  encodeRescueFile,
  hasFirstPiece,
  openPieces,
  RESCUE_HEADER_BYTES,
  RESCUE_KEY_BYTES,
  type RescueRecordMetadata,
  readLayout,
  sealPiece,
} from './file'

const KEY_FILE = 'key.bin'
const RECORDING_SUFFIX = '.rec'
/** Ends the name of a recording that is still being spoken. */
const SPOKEN_SUFFIX = '.part'
const TEMP_SUFFIX = '.tmp'
const KEPT_SUFFIXES = [RECORDING_SUFFIX, SPOKEN_SUFFIX, TEMP_SUFFIX]

interface Recorded {
  metadata: RescueRecordMetadata
  samples: Int16Array<ArrayBuffer>
}

/** A take that is written down: whole, or as far as it had been spoken when the application died. */
export interface RescueFile {
  read(): Recorded
  remove(): void
}

export interface RecordingFile extends RescueFile {
  /** Leaves the audio on the disk: the first take of the day waits for all of these. */
  readMetadata(): RescueRecordMetadata
}

export interface GrowingFile {
  append(samples: Int16Array): Promise<void>
  remove(): void
}

export type RescueFolder = ReturnType<typeof createRescueFolder>

/** A folder of sealed recordings and their key, which only the keychain can unwrap. */
export function createRescueFolder(folder: string, encryption: Encryption) {
  const at = (fileName: string) => join(folder, fileName)
  const remove = (fileName: string) => rmSync(at(fileName), { force: true })
  const newName = (suffix: string) => randomBytes(16).toString('hex') + suffix
  let key: Buffer | null = null

  /** A file of this name is there whole or not at all. */
  function writeWhole(fileName: string, bytes: Uint8Array, place: typeof renameSync, flush = false): void {
    const unfinished = at(fileName + TEMP_SUFFIX)
    try {
      writeFileSync(unfinished, bytes, { mode: 0o600, flush })
      place(unfinished, at(fileName))
    } finally {
      rmSync(unfinished, { force: true })
    }
  }

  function readKey(): Buffer {
    const text = encryption.decrypt(readFileSync(at(KEY_FILE)))
    const bytes = Buffer.from(text, 'base64')
    if (bytes.length !== RESCUE_KEY_BYTES)
      throw new Error('The key of the rescue recordings has a wrong length.')
    return bytes
  }

  function createKey(): Buffer {
    const bytes = randomBytes(RESCUE_KEY_BYTES)
    // Linked, not renamed: a key that others were sealed with is never replaced. Flushed, as all depends on it.
    writeWhole(KEY_FILE, encryption.encrypt(bytes.toString('base64')), linkSync, true)
    return bytes
  }

  function sealedWith(): Buffer {
    if (!key) throw new Error('Rescue recording is not readable.')
    return key
  }

  function readMetadata(fileName: string): RescueRecordMetadata {
    const file = openSync(at(fileName), 'r')
    try {
      const { size } = fstatSync(file)
      const readHead = (bytes: number) => {
        const head = Buffer.alloc(Math.min(bytes, size))
        readSync(file, head, 0, head.length, 0)
        return head
      }
      const { metaEnd } = readLayout(readHead(RESCUE_HEADER_BYTES), size)
      return decodeRescueMetadata(sealedWith(), fileName, readHead(metaEnd), size)
    } finally {
      closeSync(file)
    }
  }

  const recording = (fileName: string): RecordingFile => ({
    readMetadata: () => readMetadata(fileName),
    read() {
      const file = readFileSync(at(fileName))
      const key = sealedWith()
      return {
        metadata: decodeRescueMetadata(key, fileName, file),
        samples: decodeRescueAudio(key, fileName, file),
      }
    },
    remove: () => remove(fileName),
  })

  const spoken = (fileName: string): RescueFile => ({
    read() {
      const [record, ...sound] = openPieces(sealedWith(), fileName, readFileSync(at(fileName)))
      if (!record) throw new Error('Rescue recording is not readable.')
      const samples = pcmBufferToInt16(Buffer.concat(sound))
      return { metadata: { ...JSON.parse(record.toString()), sampleCount: samples.length }, samples }
    },
    remove: () => remove(fileName),
  })

  /** The disk was full, or the application died, before anything of what was said had been written. */
  function isBlank(name: string): boolean {
    try {
      return name.endsWith(SPOKEN_SUFFIX) && !hasFirstPiece(readFileSync(at(name)))
    } catch {
      return false
    }
  }

  return {
    /** Tells what is there. Throws when nothing can be kept here. */
    open() {
      if (!encryption.isAvailable()) throw new Error('There is no keychain.')
      mkdirSync(folder, { recursive: true, mode: 0o700 })
      const names = readdirSync(folder)
      const useless = names.filter((name) => name.endsWith(TEMP_SUFFIX) || isBlank(name))
      for (const name of useless) {
        try {
          remove(name)
        } catch {
          // A useless file does no harm.
        }
      }
      if (names.includes(KEY_FILE)) key = readKey()
      return {
        recordings: names.filter((name) => name.endsWith(RECORDING_SUFFIX)).map(recording),
        spoken: names.filter((name) => name.endsWith(SPOKEN_SUFFIX) && !useless.includes(name)).map(spoken),
      }
    },

    write(metadata: RescueRecordMetadata, samples: Int16Array): RescueFile {
      key ??= createKey()
      const fileName = newName(RECORDING_SUFFIX)
      writeWhole(fileName, encodeRescueFile(key, fileName, metadata, samples), renameSync)
      return recording(fileName)
    },

    /** A file that grows while somebody speaks. What was appended outlives a loss of power. */
    createSpoken(metadata: RescueRecordMetadata): GrowingFile {
      const fileName = newName(SPOKEN_SUFFIX)
      let pieces = 0
      async function append(piece: Uint8Array): Promise<void> {
        key ??= createKey()
        const sealed = sealPiece(key, fileName, pieces++, piece)
        await appendFile(at(fileName), sealed, { mode: 0o600, flush: true })
      }
      return {
        async append(samples) {
          if (pieces === 0) await append(Buffer.from(JSON.stringify(metadata)))
          await append(pcmBytes(samples))
        },
        remove: () => remove(fileName),
      }
    },

    /** Every recording, readable or not; the key stays. */
    clear(): void {
      let names: string[] = []
      try {
        names = readdirSync(folder)
      } catch {
        // No folder, no recordings.
      }
      for (const name of names) {
        if (!KEPT_SUFFIXES.some((suffix) => name.endsWith(suffix))) continue
        try {
          remove(name)
        } catch {
          // The others still go.
        }
      }
    },
  }
}
