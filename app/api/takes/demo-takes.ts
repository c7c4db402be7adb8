// Takes that were only tried out while somebody was shown round: they never appear in the history.

export const ONBOARDING_TRANSCRIPTION_UIDS_KEY = 'wembrix.onboardingTranscriptionUids'
const MAX_UIDS = 200

export function readStoredUids(): string[] {
  try {
    const stored: unknown = JSON.parse(localStorage.getItem(ONBOARDING_TRANSCRIPTION_UIDS_KEY) ?? '[]')
    return Array.isArray(stored) ? stored.filter((uid) => typeof uid === 'string' && uid.trim()) : []
  } catch {
    return []
  }
}

export const getOnboardingTranscriptionUids = (): Set<string> => new Set(readStoredUids())

export function markOnboardingTranscriptionUid(uid: string | null | undefined): void {
  const marked = uid?.trim()
  const stored = readStoredUids()
  if (!marked || stored.includes(marked)) return
  try {
    const kept = [...stored, marked].slice(-MAX_UIDS)
    localStorage.setItem(ONBOARDING_TRANSCRIPTION_UIDS_KEY, JSON.stringify(kept))
  } catch {
    // The take may then show up once it comes back from the backend.
  }
}
