/** The history page reads its list again in this time; until then a finished take must not show up as lost. */
const RESCUE_SETTLED_GRACE_MS = 1500

interface InFlightDeps {
  clock: { setTimeout(run: () => void, ms: number): unknown }
  /** Gets the transcription uids of all takes that are still being processed. */
  onInFlightChanged(uids: string[]): void
}

/** Knows which takes are still being processed: their recordings are there, but nothing is lost yet. */
export function createInFlightTakes({ clock, onInFlightChanged }: InFlightDeps) {
  const inFlight = new Set<string>()

  function clear(uid: string): void {
    if (inFlight.delete(uid.trim())) onInFlightChanged([...inFlight])
  }

  return {
    getUids: () => [...inFlight],
    has: (uid: string): boolean => inFlight.has(uid),
    mark(uid: string): void {
      const wanted = uid.trim()
      if (!wanted || inFlight.has(wanted)) return
      inFlight.add(wanted)
      onInFlightChanged([...inFlight])
    },
    clear,
    clearAfterRefresh(uid: string): void {
      if (uid.trim()) clock.setTimeout(() => clear(uid), RESCUE_SETTLED_GRACE_MS)
    },
  }
}
