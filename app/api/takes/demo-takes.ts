// Takes that were only tried out while somebody was shown round: they never appear in the history.

import { texts } from '../../../shared/backend/read'
import { recallJson, remember } from '../../storage'

export const ONBOARDING_TRANSCRIPTION_UIDS_KEY = 'wembrix.onboardingTranscriptionUids'
const MAX_UIDS = 200

export function readStoredUids(): string[] {
  return texts(recallJson(ONBOARDING_TRANSCRIPTION_UIDS_KEY)).filter((uid) => uid.trim())
}

export const getOnboardingTranscriptionUids = (): Set<string> => new Set(readStoredUids())

export function markOnboardingTranscriptionUid(uid: string | null | undefined): void {
  const marked = uid?.trim()
  const stored = readStoredUids()
  if (!marked || stored.includes(marked)) return
  remember(ONBOARDING_TRANSCRIPTION_UIDS_KEY, JSON.stringify([...stored, marked].slice(-MAX_UIDS)))
}
