/** When the makers of Node stop mending each of its releases that have long-term support. */
const SUPPORTED_UNTIL: Record<number, string> = { 22: '2027-04-30', 24: '2028-04-30', 26: '2029-04-30' }
const OLDEST = Math.min(...Object.keys(SUPPORTED_UNTIL).map(Number))

/** People run on the Node that made the release, for as long as they keep it: it must be one that is still mended. */
export function checkNode(version: string, hasLongTermSupport: boolean, now: Date): void {
  const major = Number.parseInt(version, 10)
  const until = SUPPORTED_UNTIL[major]
  const isSupported = until ? now < new Date(`${until}T24:00Z`) : hasLongTermSupport && major > OLDEST
  if (isSupported) return
  throw new Error(`Node ${version} has no support any more. Take the one that the checks use:
  PATH="$(bash scripts/long-term-node.sh):$PATH" npm run release`)
}
