interface RescueStoreWork {
  /** Stops before its next step once `isCancelled` says so. */
  migrate(isCancelled: () => boolean): Promise<void>
  wipe(): Promise<void>
}

/** Moving recordings and wiping them never overlap, and what was not moved yet does not outlive a wipe. */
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
    /** Never fails; whoever asks meanwhile waits for the same run. */
    migrate(): Promise<void> {
      migration ??= runMigration()
      return migration
    },
    wipe(): Promise<void> {
      epoch++
      const [before, running] = [lastWipe, migration]
      const run = (async () => {
        await before
        // One that was asked for since waits for this wipe.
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
