/** The reason of a rejected promise as text; nothing when it has none. */
export function serializeReason(reason: unknown): string | undefined {
  if (typeof reason === 'string' && reason.trim()) return reason.trim()
  try {
    return JSON.stringify(reason)?.trim() || undefined
  } catch {
    return undefined
  }
}
