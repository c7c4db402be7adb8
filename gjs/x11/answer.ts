const HEAD_LENGTH = 32
const ERROR = 0
const ANSWER = 1

/**
 * Reads the X server's answer to a request. News that it has for all programs, such as another keyboard layout, may
 * come first.
 */
export function readAnswer(read: (length: number) => DataView): DataView {
  const head = read(HEAD_LENGTH)
  const kind = head.getUint8(0)
  if (kind === ERROR) throw new Error('The X server refuses a request')
  if (kind !== ANSWER) return readAnswer(read)
  const rest = read(head.getUint32(4, true) * 4)
  const bytes = new Uint8Array(HEAD_LENGTH + rest.byteLength)
  bytes.set(new Uint8Array(head.buffer))
  bytes.set(new Uint8Array(rest.buffer), HEAD_LENGTH)
  return new DataView(bytes.buffer)
}
