/*
 * Connects the billing and deletion calls with the query cache and the session. Reads go through
 * useAuthApiQuery under the keys below, and those for packs and history first turn an empty answer
 * into an error. Writes are mutations whose calls report failure in their result, so callers have
 * to look at that and not only at the mutation's error. Deleting the account takes the longest
 * path: it asks with the session, settles doubts without it, and on success clears up and has the
 * account read again.
 */
import { useMutation, useQueryClient } from '@tanstack/react-query'
import { useRef } from 'react'
import type { ApiFetch } from '../../../shared/backend/request'
import { MINUTE_MS } from '../../../shared/durations'
import { useAccountInfo } from '../account/hooks'
import { userKeys } from '../account/keys'
import { askAgainMs, broadcastInvalidation, useAuthApiQuery } from '../query'
import { useAuth } from '../session/auth'
import { clearAfterSession } from '../session/clearing'
import { apiFetch as openFetch } from '../transport'
import {
  confirmRestore,
  deleteAccount,
  getDeletionCycleInfo,
  getDeletionStatus,
  isUnclear,
  requestRestoreCode,
  settleDeletion,
} from './deletion'
import { fetchNotesEligibility } from './notes'
import { fetchBillingHistory, fetchRazorpayConfig } from './payments'

export const RECORDS_PER_PAGE = 10

/**
 * Keys match by their beginning, so invalidating 'all' reaches every entry here.
 */
export const accountKeys = {
  all: ['account'] as const,
  deletionCycleInfo: ['account', 'deletion-cycle-info'] as const,
  razorpayConfig: ['account', 'razorpay-config'] as const,
  notesEligibility: ['account', 'notes-eligibility'] as const,
  /** The key under which all pages of the billing history lie. */
  billingHistory: ['account', 'billingHistory'] as const,
}

/**
 * Makes a failure of null, which stands for an unreadable answer, so that the query is tried again and keeps nothing.
 */
const answered =
  <T>(read: (apiFetch: ApiFetch) => Promise<T | null>) =>
  async (apiFetch: ApiFetch): Promise<T> => {
    const answer = await read(apiFetch)
    // Only null is a failure; a history page without records is a proper answer and is kept.
    if (answer === null) throw new Error('The answer says nothing.')
    return answer
  }

/**
 * The interval becomes false once the query is no longer in error, which ends the repeated asking.
 */
export const useRazorpayConfig = (enabled: boolean) =>
  useAuthApiQuery(accountKeys.razorpayConfig, answered(fetchRazorpayConfig), enabled, {
    staleTime: 10 * MINUTE_MS,
    gcTime: 30 * MINUTE_MS,
    // Asks again by itself after a failure: without the packs nothing can be bought.
    refetchInterval: (query) => query.state.status === 'error' && askAgainMs(query),
  })

/**
 * Each page is cached under its own number. The limit is not part of the key, which works only as
 * long as it is the same for all pages.
 */
export const useBillingHistory = (page: number, enabled: boolean) =>
  useAuthApiQuery(
    [...accountKeys.billingHistory, page],
    answered((apiFetch) => fetchBillingHistory(apiFetch, { page, limit: RECORDS_PER_PAGE })),
    enabled,
    { staleTime: MINUTE_MS },
  )

/**
 * A failed reading arrives here as null data and not as an error, because getDeletionCycleInfo
 * catches it. With a staleTime of 0 the answer is outdated at once.
 */
export const useDeletionCycleInfo = (enabled: boolean) =>
  useAuthApiQuery(accountKeys.deletionCycleInfo, getDeletionCycleInfo, enabled, { staleTime: 0 })

/** An answer that says nothing is null. It is kept: it unlocks Wembrix Notes. */
export const useNotesEligibility = (enabled: boolean) =>
  useAuthApiQuery(accountKeys.notesEligibility, fetchNotesEligibility, enabled, { staleTime: 5 * MINUTE_MS })

/** The mutation takes whether the user agreed to lose their paid credits. */
export function useDeleteAccount() {
  const { token, apiFetch } = useAuth()
  // Needed for asking about the deletion without a session, where the address alone tells whose
  // account is meant.
  const email = useAccountInfo().data?.user.email ?? ''
  const cache = useQueryClient()
  // Remembers over several attempts whether one ended without a clear answer. If the first ends
  // with status 503 and the second is refused as ALREADY_PENDING, the refusal probably stems from
  // the first, so settleDeletion checks the status instead of reporting it.
  const wasUnclear = useRef(false)
  return useMutation({
    async mutationFn(acknowledgeForfeiture: boolean) {
      const answer = await deleteAccount(apiFetch, acknowledgeForfeiture)
      const result = await settleDeletion(openFetch, email, answer, wasUnclear.current)
      // Updated only after settling, so that an attempt is judged by the ones before it. Once
      // true, it stays true.
      wasUnclear.current ||= isUnclear(result)
      return result
    },
    onSuccess({ ok }) {
      // A refused deletion gets here as well, since the call resolves with ok set to false; the
      // session must then stay as it is.
      if (!ok) return
      if (token) clearAfterSession(token)
      const keys = [userKeys.accountInfo(), accountKeys.deletionCycleInfo]
      // The others are told only after this cache has dealt with both keys.
      void Promise.all(keys.map((queryKey) => cache.invalidateQueries({ queryKey }))).then(() =>
        broadcastInvalidation([userKeys.accountInfo()]),
      )
    },
  })
}

/**
 * Hands the session's fetch to a call that takes it first and a single value second; calls that
 * need more take an object.
 */
function useApiMutation<Variables, Result>(write: (apiFetch: ApiFetch, value: Variables) => Promise<Result>) {
  const { apiFetch } = useAuth()
  return useMutation({ mutationFn: (value: Variables) => write(apiFetch, value) })
}

export const useDeletionStatusCheck = () => useApiMutation(getDeletionStatus)
export const useRequestRestoreCode = () => useApiMutation(requestRestoreCode)
export const useConfirmRestore = () =>
  useApiMutation((apiFetch, { email, otp }: { email: string; otp: string }) =>
    confirmRestore(apiFetch, email, otp),
  )
