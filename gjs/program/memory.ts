import System from 'system'

const LIMIT = 2_000_000
let waste = 0

/**
 * Clears up in one go after a while of work. Left to itself, gjs does it in small steps, and loses for good what
 * calls back between two of them: the next line of input, a timer, the end of a key press. To be called by
 * whatever happens again and again, with a rough idea of the bytes that it leaves behind.
 */
export function clearUpAfter(bytes: number): void {
  waste += bytes
  if (waste < LIMIT) return
  waste = 0
  System.gc()
}
