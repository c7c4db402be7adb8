/** One line of `npm run bench`. */
export interface BenchRow {
  name: string
  value: string
  /** What the bare thing takes: the same work without this application around it. */
  bare?: string
  /** The value divided by the bare one. */
  ratio?: number
  /** The ratio or figure that the value should stay below. */
  aim?: number
}
