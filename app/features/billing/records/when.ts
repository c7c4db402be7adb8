const DAY_MS = 86_400_000
const startOfDay = (at: number): number => new Date(at).setHours(0, 0, 0, 0)

/** When something was paid, in the words of today. */
export function formatWhen(createdAt: string, now: number): string {
  const at = Date.parse(createdAt)
  if (Number.isNaN(at)) return '-'
  const date = new Date(at)
  const time = date.toLocaleTimeString([], { hour: 'numeric', minute: '2-digit' })
  const daysAgo = Math.round((startOfDay(now) - startOfDay(at)) / DAY_MS)
  if (daysAgo === 0) return `Today, ${time}`
  if (daysAgo === 1) return `Yesterday, ${time}`
  return `${date.toLocaleDateString([], { month: 'short', day: 'numeric', year: 'numeric' })}, ${time}`
}
