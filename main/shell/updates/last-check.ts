import { readFileSync } from 'node:fs'
import { writeFile } from 'node:fs/promises'

/** When the last check for a release began, across restarts. */
export function createLastCheck(file: () => string) {
  let known: string | null | undefined

  function read(): string | null {
    try {
      const { lastCheckedAt } = JSON.parse(readFileSync(file(), 'utf8'))
      return typeof lastCheckedAt === 'string' && lastCheckedAt.trim() ? lastCheckedAt : null
    } catch {
      return null
    }
  }

  return {
    get(): string | null {
      if (known === undefined) known = read()
      return known
    },
    stamp(): void {
      known = new Date().toISOString()
      // A time that could not be kept costs one check too many.
      void writeFile(file(), JSON.stringify({ lastCheckedAt: known }), { mode: 0o600 }).catch(() => {})
    },
  }
}
