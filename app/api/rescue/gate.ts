interface RescueStoreWork {
  /** Moves what earlier versions left; it stops before its next step once `isCancelled` says so. */
  migrate(isCancelled: () => boolean): Promise<void>
  wipe(): Promise<void>
}

/**
 * Lets the moving of old recordings and the wiping of all recordings never overlap; a recording that was not moved yet
 * does not outlive a wipe.
 */
export function createRescueStoreGate({ migrate, wipe }: RescueStoreWork) {
  let epoch = 0
  let migration: Promise<void> | null = null
  let lastWipe: Promise<void> | null = null

  async function runMigration(): Promise<void> {
    await lastWipe
    const startedIn = epoch
    await migrate(() => epoch !== startedIn).catch(() => {})
    migration = null
  }

  return {
    /** Never fails. Whoever calls while it runs waits for the same run. */
    migrate(): Promise<void> {
      migration ??= runMigration()
      return migration
    },
    wipe(): Promise<void> {
      epoch++
      const [before, running] = [lastWipe, migration]
      const run = (async () => {
        await before
        // A move that was asked for since then waits for this wipe.
        await running
        await wipe()
      })()
      const settled = run
        .catch(() => {})
        .then(() => {
          if (lastWipe === settled) lastWipe = null
        })
      lastWipe = settled
      return run
    },
  }
}
