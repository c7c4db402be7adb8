// One recording on disk: a small record about it and the samples, sealed apart so that a list needs no audio.
// The file's own name is part of what is authenticated, as is the place of each segment.
//
//   version (1) | iv (12) | tag (16) | length (4) | record | iv (12) | tag (16) | samples

import { createCipheriv, createDecipheriv, randomBytes } from 'node:crypto'
import { pcmBufferToInt16, pcmBytes } from '../../../shared/speech/samples'
import type { RescueReason, RescueSttSource } from '../../ipc/schemas/rescue-store'

const RESCUE_FILE_VERSION = 1
export const RESCUE_KEY_BYTES = 32
const CIPHER = 'aes-256-gcm'
const IV_BYTES = 12
const TAG_BYTES = 16
const LENGTH_BYTES = 4
const METADATA_SEGMENT = 1
const AUDIO_SEGMENT = 2
const PIECE_SEGMENT = 3

const LENGTH_AT = 1 + IV_BYTES + TAG_BYTES
/** The beginning of a file: it tells how long the record is. */
export const RESCUE_HEADER_BYTES = LENGTH_AT + LENGTH_BYTES

export interface RescueRecordMetadata {
  id: string
  transcriptionUid: string | null
  createdAt: string
  updatedAt: string
  reason: RescueReason
  sttSource: RescueSttSource
  sampleRate: number
  transcriptSnapshot: string
  sampleCount: number
  /** Null when nobody was signed in. */
  userUid: string | null
}

const additionalData = (fileName: string, segment: number) =>
  Buffer.concat([Buffer.from([RESCUE_FILE_VERSION, segment]), Buffer.from(fileName)])

function seal(key: Uint8Array, fileName: string, segment: number, plaintext: Uint8Array) {
  const iv = randomBytes(IV_BYTES)
  const cipher = createCipheriv(CIPHER, key, iv).setAAD(additionalData(fileName, segment))
  const ciphertext = Buffer.concat([cipher.update(plaintext), cipher.final()])
  return { iv, tag: cipher.getAuthTag(), ciphertext }
}

function open(
  key: Uint8Array,
  fileName: string,
  segment: number,
  { iv, tag, ciphertext }: { iv: Uint8Array; tag: Uint8Array; ciphertext: Uint8Array },
): Buffer {
  const decipher = createDecipheriv(CIPHER, key, iv, { authTagLength: TAG_BYTES })
    .setAAD(additionalData(fileName, segment))
    .setAuthTag(tag)
  return Buffer.concat([decipher.update(ciphertext), decipher.final()])
}

export function encodeRescueFile(
  key: Uint8Array,
  fileName: string,
  metadata: RescueRecordMetadata,
  samples: Int16Array,
): Buffer {
  const record = seal(key, fileName, METADATA_SEGMENT, Buffer.from(JSON.stringify(metadata)))
  const audio = seal(key, fileName, AUDIO_SEGMENT, pcmBytes(samples))
  const length = Buffer.alloc(LENGTH_BYTES)
  length.writeUInt32LE(record.ciphertext.length)
  return Buffer.concat([
    Buffer.from([RESCUE_FILE_VERSION]),
    record.iv,
    record.tag,
    length,
    record.ciphertext,
    audio.iv,
    audio.tag,
    audio.ciphertext,
  ])
}

/** Where the record ends and the audio's segment begins. The head of a file is enough when its size is known. */
export function readLayout(file: Buffer, size = file.length): { metaEnd: number } {
  if (file.length < RESCUE_HEADER_BYTES || file[0] !== RESCUE_FILE_VERSION) {
    throw new Error('Unsupported rescue recording file.')
  }
  const metaEnd = RESCUE_HEADER_BYTES + file.readUInt32LE(LENGTH_AT)
  if (metaEnd + IV_BYTES + TAG_BYTES > size) throw new Error('Truncated rescue recording file.')
  return { metaEnd }
}

export function decodeRescueMetadata(
  key: Uint8Array,
  fileName: string,
  file: Buffer,
  size = file.length,
): RescueRecordMetadata {
  const { metaEnd } = readLayout(file, size)
  const record = open(key, fileName, METADATA_SEGMENT, {
    iv: file.subarray(1, 1 + IV_BYTES),
    tag: file.subarray(1 + IV_BYTES, LENGTH_AT),
    ciphertext: file.subarray(RESCUE_HEADER_BYTES, metaEnd),
  })
  return JSON.parse(record.toString('utf8'))
}

export function decodeRescueAudio(key: Uint8Array, fileName: string, file: Buffer): Int16Array<ArrayBuffer> {
  const { metaEnd } = readLayout(file)
  const tagAt = metaEnd + IV_BYTES
  const pcm = open(key, fileName, AUDIO_SEGMENT, {
    iv: file.subarray(metaEnd, tagAt),
    tag: file.subarray(tagAt, tagAt + TAG_BYTES),
    ciphertext: file.subarray(tagAt + TAG_BYTES),
  })
  return pcmBufferToInt16(pcm)
}

/**
 * A recording that is still being spoken grows by pieces: the record first, then the sound. Each is sealed for itself
 * and for its place.
 *
 *   iv (12) | tag (16) | length (4) | piece
 */
export function sealPiece(key: Uint8Array, fileName: string, place: number, piece: Uint8Array): Buffer {
  const { iv, tag, ciphertext } = seal(key, `${fileName}/${place}`, PIECE_SEGMENT, piece)
  const length = Buffer.alloc(LENGTH_BYTES)
  length.writeUInt32LE(ciphertext.length)
  return Buffer.concat([iv, tag, length, ciphertext])
}

/** Whether the first piece is whole. It tells what the file is: without it, nothing can be read. */
export function hasFirstPiece(file: Buffer): boolean {
  const start = IV_BYTES + TAG_BYTES + LENGTH_BYTES
  return file.length >= start && start + file.readUInt32LE(start - LENGTH_BYTES) <= file.length
}

/** All pieces that are whole, wherever a crash has cut the file. */
export function openPieces(key: Uint8Array, fileName: string, file: Buffer): Buffer[] {
  const pieces: Buffer[] = []
  try {
    for (let at = 0; at < file.length; ) {
      const tagAt = at + IV_BYTES
      const lengthAt = tagAt + TAG_BYTES
      const start = lengthAt + LENGTH_BYTES
      const end = start + file.readUInt32LE(lengthAt)
      const piece = open(key, `${fileName}/${pieces.length}`, PIECE_SEGMENT, {
        iv: file.subarray(at, tagAt),
        tag: file.subarray(tagAt, lengthAt),
        ciphertext: file.subarray(start, end),
      })
      pieces.push(piece)
      at = end
    }
  } catch {
    // It was cut here.
  }
  return pieces
}
