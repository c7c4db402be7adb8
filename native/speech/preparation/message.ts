// Reads and writes models as far as it takes to change them. They are protocol buffers: fields that have a number in
// place of a name, some of which hold messages again.

const [NUMBER, EIGHT_BYTES, BYTES] = [0, 1, 2]

export interface Field {
  id: number
  /** How its bytes are laid out. */
  kind: number
  bytes: Buffer
}

export function read(message: Buffer): Field[] {
  const fields: Field[] = []
  let at = 0
  function readNumber(): number {
    let number = 0
    for (let factor = 1; ; factor *= 128) {
      const byte = message[at++]!
      number += (byte & 127) * factor
      if (byte < 128) return number
    }
  }
  while (at < message.length) {
    const key = readNumber()
    const kind = key & 7
    const length = kind === BYTES ? readNumber() : kind === EIGHT_BYTES ? 8 : 4
    const from = at
    if (kind === NUMBER) readNumber()
    else at += length
    fields.push({ id: key >> 3, kind, bytes: message.subarray(from, at) })
  }
  return fields
}

function writeNumber(number: number): Buffer {
  const bytes: number[] = []
  for (let left = number; ; left = Math.floor(left / 128)) {
    if (left < 128) return Buffer.from([...bytes, left])
    bytes.push((left % 128) + 128)
  }
}

export const write = (fields: Field[]): Buffer =>
  Buffer.concat(
    fields.flatMap(({ id, kind, bytes }) => [
      writeNumber(id * 8 + kind),
      ...(kind === BYTES ? [writeNumber(bytes.length)] : []),
      bytes,
    ]),
  )

export const number = (id: number, value: number): Field => ({ id, kind: NUMBER, bytes: writeNumber(value) })
export const bytes = (id: number, value: string | Buffer): Field => ({
  id,
  kind: BYTES,
  bytes: Buffer.from(value),
})
export const message = (id: number, ...fields: Field[]): Field => bytes(id, write(fields))

/** The texts of all fields with this number. */
export const textsIn = (fields: Field[], id: number): string[] =>
  fields.filter((field) => field.id === id).map(({ bytes }) => String(bytes))
