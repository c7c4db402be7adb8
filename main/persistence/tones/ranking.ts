import { HOUR_MS } from '../../../shared/durations'
import type { ToneUsageRecord } from '../../ipc/schemas/tone-usage'

/** Uses fade: half the weight is gone after some seven hours. */
const scoreToneUsage = ({ rankCount, updatedAt }: ToneUsageRecord, now: number) =>
  rankCount * Math.exp((-0.1 * (now - updatedAt)) / HOUR_MS)

/** Nearly all labels. They have the same order in any language. */
const PLAIN = /^[a-z\d ]*$/i

function comparePlain(a: string, b: string): number {
  const [first, second] = [a.toLowerCase(), b.toLowerCase()]
  if (first === second) return 0
  return first < second ? -1 : 1
}

/** Takes 3 MB of the core's memory for good, as soon as it is called. */
const compareInLanguage = (a: string, b: string) => a.localeCompare(b)

/** The preferred style, then the used ones by score, then the others by label. */
export function sortToneOptionsWithUsage<Option extends { id: string; label: string }>(
  options: readonly Option[],
  usage: readonly ToneUsageRecord[],
  preferredId: string | null,
  now = Date.now(),
): Option[] {
  if (options.length <= 1) return [...options]
  const scores = new Map(usage.map((record) => [record.toneUid, scoreToneUsage(record, now)]))
  const preferred = options.find(({ id }) => id === preferredId?.trim())
  const pool = options.filter(({ id }) => id !== preferred?.id)
  const compare = options.every(({ label }) => PLAIN.test(label)) ? comparePlain : compareInLanguage
  const byLabel = (a: Option, b: Option) => compare(a.label, b.label)
  const used = pool
    .filter(({ id }) => scores.has(id))
    .sort((a, b) => scores.get(b.id)! - scores.get(a.id)! || byLabel(a, b))
  const unused = pool.filter(({ id }) => !scores.has(id)).sort(byLabel)
  return [...(preferred ? [preferred] : []), ...used, ...unused]
}
