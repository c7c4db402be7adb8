// How figures are written.

export function formatSeconds(seconds: number): string {
  const hours = Math.floor(seconds / 3600)
  const minutes = Math.floor((seconds % 3600) / 60)
  if (hours > 0) return `${hours}h ${minutes}m`
  return minutes < 1 ? `${Math.max(0, Math.round(seconds))}s` : `${minutes}m`
}

/** Writes a number with its digits grouped as the user's locale does. */
export const formatCount = (count: number): string => count.toLocaleString(undefined, { useGrouping: true })

/** Writes a number with its noun, such as "1 day" or "2 days". */
export const counted = (
  count: number,
  one: string,
  many = `${one}s`,
  format: (count: number) => string = String,
): string => `${format(count)} ${count === 1 ? one : many}`
