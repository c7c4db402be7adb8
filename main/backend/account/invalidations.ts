const GATHER_MS = 20

/** Gathers the queries that windows call outdated within a moment: many calls at once cost one reload. */
export function createInvalidations(reload: (queryKeys: unknown[]) => void) {
  const waiting = new Map<string, unknown>()

  return function invalidate(queryKeys: unknown[]): void {
    if (waiting.size === 0 && queryKeys.length > 0) {
      setTimeout(() => {
        const gathered = [...waiting.values()]
        waiting.clear()
        reload(gathered)
      }, GATHER_MS)
    }
    for (const key of queryKeys) waiting.set(JSON.stringify(key), key)
  }
}
