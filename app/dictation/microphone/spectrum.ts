// From the magnitudes of a sound's frequencies to the bars of the live meter.

/** The part of all frequencies that a voice moves. */
const BAND = [0.05, 0.4] as const
/** The height of a bar in silence. */
export const MIN_BAR = 0.05

/**
 * Gives as many bars as fit. They are mirrored: the lowest frequency stands in the middle, the highest at both ends.
 */
export function mirroredBars(magnitudes: Uint8Array, slots: number, sensitivity: number): number[] {
  const [from, to] = BAND.map((share) => Math.floor(share * magnitudes.length))
  const band = magnitudes.subarray(from, to)
  const half = Math.floor(slots / 2)
  const right = Array.from({ length: half }, (_, index) => {
    const magnitude = band[Math.floor((index / half) * band.length)] ?? 0
    return Math.max(MIN_BAR, Math.min(1, (magnitude / 255) * sensitivity))
  })
  return [...right.toReversed(), ...right]
}
