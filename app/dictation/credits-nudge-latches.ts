// Earlier versions kept in the window which low-credit nudges a user has seen. The core keeps them now.

interface CreditsNudgeLatches {
  userId: string
  /**
   * Null when no tier is stored or the stored text is not a finite number.
   */
  tier: number | null
  freeCreditsOut: boolean
}

const creditsTierLatchKey = (userId: string) => `widget:credits-nudge-tier:${userId}`
const freeCreditsLatchKey = (userId: string) => `widget:free-credits-nudge-shown:${userId}`

function readLegacyCreditsNudgeLatches(storage: Storage, userId: string): CreditsNudgeLatches | null {
  const tier = storage.getItem(creditsTierLatchKey(userId))
  const freeCreditsOut = storage.getItem(freeCreditsLatchKey(userId))
  if (tier === null && freeCreditsOut === null) return null
  // Number(null) would be 0 and pass for a real tier, so a missing mark goes through NaN to null;
  // a stored '20' gives 20, and 'x' gives null.
  const number = tier === null ? Number.NaN : Number(tier)
  return { userId, tier: Number.isFinite(number) ? number : null, freeCreditsOut: freeCreditsOut === '1' }
}

export async function migrateCreditsNudgeLatches({
  storage,
  userId,
  migrate,
}: {
  storage: Storage
  userId: string
  migrate(latches: CreditsNudgeLatches): Promise<unknown>
}): Promise<boolean> {
  const latches = readLegacyCreditsNudgeLatches(storage, userId)
  if (!latches) return false
  // The marks are removed only after this has resolved. If it rejects, both stay and a later call
  // hands them over again.
  await migrate(latches)
  storage.removeItem(creditsTierLatchKey(userId))
  storage.removeItem(freeCreditsLatchKey(userId))
  return true
}
