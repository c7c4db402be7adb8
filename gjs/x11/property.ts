import GdkX11 from 'gi://GdkX11?version=3.0'
import { clearUpAfter } from '../program/memory'
import { connectToXServer } from './server'

const GET_PROPERTY = 20
/** In words of 32 bits. */
const LONGEST_PROPERTY = 1024
/** Bytes that a question leaves behind. */
const WASTE = 2000

let server: ReturnType<typeof connectToXServer> | null = null

/**
 * What a window tells of itself; empty when it doesn't say, or has gone. The X server is asked directly: Gdk's call for
 * this can't be made from newer versions of gjs, such as that of Debian 13.
 */
export function readProperty(window: number, name: string, type: string): Uint8Array {
  clearUpAfter(WASTE)
  server ??= connectToXServer()
  const [property, kind] = [name, type].map((text) => GdkX11.x11_get_xatom_by_name(text))
  server.request(GET_PROPERTY, 0, window, property, kind, 0, LONGEST_PROPERTY)
  try {
    const answer = server.readAnswer()
    const length = answer.getUint32(16, true) * (answer.getUint8(1) / 8)
    return new Uint8Array(answer.buffer, 32, length)
  } catch {
    return new Uint8Array()
  }
}

/** The first number of such a list; 0 when there is none. */
export function readNumber(window: number, name: string, type = 'CARDINAL'): number {
  const { buffer, byteOffset, length } = readProperty(window, name, type)
  return length >= 4 ? new DataView(buffer, byteOffset).getUint32(0, true) : 0
}
