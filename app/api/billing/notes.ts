/*
 * Asks the backend how far a user is from unlocking the notes feature and turns its loose answer
 * into figures that can be shown as they are. Without a boolean `eligible` the whole result is
 * null, while the other fields fall back to a usable value.
 */
import { finiteOrNull } from '../../../shared/backend/read'
import type { ApiFetch } from '../../../shared/backend/request'
import { getData } from '../account/clients'

/** The talk time that somebody must have dictated before Wembrix Notes unlocks. */
export interface NotesEligibility {
  gated: boolean
  eligible: boolean
  requiredMinutes: number
  usedMinutes: number
  remainingMinutes: number
  percent: number
}

/**
 * Whatever finiteOrNull turns away counts as 0; -3 becomes 0 as well, and 2.5 becomes 3.
 */
const toCount = (value: unknown): number => Math.max(0, Math.round(finiteOrNull(value) ?? 0))

export async function fetchNotesEligibility(apiFetch: ApiFetch): Promise<NotesEligibility | null> {
  const data = await getData(apiFetch, '/user/notes-eligibility')
  if (typeof data?.eligible !== 'boolean') return null
  // requiredMinutes is never below 1, and a percent of 130 is shown as 100.
  return {
    gated: data.gated === true,
    eligible: data.eligible,
    requiredMinutes: Math.max(1, toCount(data.requiredMinutes)),
    usedMinutes: toCount(data.usedMinutes),
    remainingMinutes: toCount(data.remainingMinutes),
    percent: Math.min(100, toCount(data.percent)),
  }
}
