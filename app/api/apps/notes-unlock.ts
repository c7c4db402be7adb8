// Wembrix Notes unlocks after some talk time. The backend decides; here it is only shown and kept fresh.

import { hashKey, type QueryClient, useQueryClient } from '@tanstack/react-query'
import { useEffect } from 'react'
import { userKeys } from '../account/keys'
import { accountKeys, useNotesEligibility } from '../billing/hooks'
import type { NotesEligibility } from '../billing/notes'
import { subscribeToAnswers } from '../query'

export interface NotesUnlockGate {
  status: 'unlocked' | 'resolving' | 'locked'
  minutesUsed: number
  minutesRequired: number
  minutesRemaining: number
  percent: number
}

export const UNLOCKED: NotesUnlockGate = {
  status: 'unlocked',
  minutesUsed: 0,
  minutesRequired: 0,
  minutesRemaining: 0,
  percent: 100,
}
export const RESOLVING: NotesUnlockGate = { ...UNLOCKED, status: 'resolving' }

interface NotesUnlockInput {
  /** Whether the account has Wembrix Notes already; null while that is not known. */
  alreadyHasNotes: boolean | null
  /** Null stands for an answer that says nothing; there is none yet while it is absent. */
  eligibility: NotesEligibility | null | undefined
}

export function resolveNotesUnlock({ alreadyHasNotes, eligibility }: NotesUnlockInput): NotesUnlockGate {
  if (alreadyHasNotes !== false) return UNLOCKED
  if (eligibility === undefined) return RESOLVING
  if (!eligibility || eligibility.eligible) return UNLOCKED
  return {
    status: 'locked',
    minutesUsed: eligibility.usedMinutes,
    minutesRequired: eligibility.requiredMinutes,
    minutesRemaining: eligibility.remainingMinutes,
    percent: eligibility.percent,
  }
}

/** Every dictation brings the unlock closer, so it is asked for again whenever the usage has been read. */
export function syncNotesEligibilityWithUsage(cache: QueryClient): () => void {
  const usageHash = hashKey(userKeys.usage())
  return subscribeToAnswers(cache, ({ queryHash }) => {
    if (queryHash === usageHash) void cache.invalidateQueries({ queryKey: accountKeys.notesEligibility })
  })
}

export function useNotesUnlock(alreadyHasNotes: boolean | null): NotesUnlockGate {
  const isGateNeeded = alreadyHasNotes === false
  const cache = useQueryClient()
  const { data: eligibility } = useNotesEligibility(isGateNeeded)
  useEffect(() => (isGateNeeded ? syncNotesEligibilityWithUsage(cache) : undefined), [isGateNeeded, cache])
  return resolveNotesUnlock({ alreadyHasNotes, eligibility })
}
