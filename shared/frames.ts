// What travels between the core and a page: binary frames, because plain JSON loses absent values, infinities
// and sample arrays.

// This build never tries `eval`, which the page's content policy forbids.
import { Encoder } from 'cbor-x/index-no-eval'

/** From a page. Without a number it wants no answer. */
export type PageFrame = [request: number | null, channel: string, args: unknown[]]

/** From the core: the answer to a request, or a notification. */
export type CoreFrame =
  | [request: number, error: string | null, value: unknown]
  | [notification: null, channel: string, args: unknown[]]

const WORKING_BUFFER = 8 * 1024
const LARGE = 1024 * 1024

// The typings leave `useBuffer` out.
const codec = new Encoder({ useRecords: false }) as Encoder & { useBuffer(buffer: Uint8Array): void }
const allocate = (size: number) =>
  typeof Buffer === 'undefined' ? new Uint8Array(size) : Buffer.allocUnsafeSlow(size)

export function encodeFrame(frame: PageFrame | CoreFrame): Uint8Array<ArrayBuffer> {
  const bytes = codec.encode(frame) as Uint8Array<ArrayBuffer>
  // The codec writes on in the buffer that it grew: after a long recording it would hold hundreds of megabytes.
  // biome-ignore lint/correctness/useHookAtTopLevel: a codec's method, no hook
  if (bytes.buffer.byteLength > LARGE) codec.useBuffer(allocate(WORKING_BUFFER))
  return bytes
}

export function decodeFrame<T extends PageFrame | CoreFrame>(bytes: Uint8Array): T {
  return codec.decode(bytes as Buffer)
}

/** The number of a request that can't be read as a whole, as when it is nested too deeply; null when it wants no answer. */
export function requestIn(bytes: Uint8Array): number | null {
  let request: number | null = null
  // It comes first, right behind the byte that opens the frame.
  codec.decodeMultiple(bytes.subarray(1) as Buffer, (first) => {
    request = first
    return false
  })
  return request
}
