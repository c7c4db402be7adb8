// Pictures move as functions of the time in their loop, in seconds.

const soft = (t: number) => t * t * (3 - 2 * t)

type Key = readonly [time: number, value: number]

/** From key to key, gently; before the first and after the last it rests. */
export function along(time: number, ...keys: Key[]): number {
  const next = keys.findIndex(([at]) => time < at)
  if (next === 0) return keys[0]![1]
  if (next < 0) return keys.at(-1)![1]
  const [from, start] = keys[next - 1]!
  const [to, end] = keys[next]!
  return start + (end - start) * soft((time - from) / (to - from))
}

/** Appears within a third of a second, goes a little too far and comes back. */
export function pop(time: number, from: number): number {
  const t = Math.min(1, Math.max(0, (time - from) / 0.36))
  return t === 0 ? 0 : 1 + 2.4 * (t - 1) ** 3 + 1.4 * (t - 1) ** 2
}

/** Whether the eyes are closed for a blink at one of the times. */
export const blinks = (time: number, ...at: number[]): boolean =>
  at.some((moment) => time >= moment && time < moment + 0.14)

/** How loud somebody speaks: syllables between two moments, silence around them. */
export function voice(time: number, from: number, to: number): number {
  if (time <= from || time >= to) return 0
  const edge = Math.min(1, (time - from) / 0.2, (to - time) / 0.2)
  const syllables = 0.55 + 0.3 * Math.sin((time - from) * 13) + 0.15 * Math.sin((time - from) * 31 + 1)
  return edge * syllables
}
