/*
 * Turns the account's readers into React Query hooks, each with its own key from `userKeys`.
 * Readers that need a session go through `useAuthApiQuery`, while the flags use plain `useQuery`
 * and are also read when nobody is signed in. The profile isn't requested separately: it is
 * computed from the account query and shares its cache entry.
 */
import { useQuery } from '@tanstack/react-query'
import { useMemo } from 'react'
import type { AccountInfo } from '../../../shared/account/info'
import { fetchUsage } from '../../../shared/account/usage'
import { MINUTE_MS } from '../../../shared/durations'
import { type QueryOptions, useAuthApiQuery, useAuthInvalidationMutation } from '../query'
import {
  fetchCurrentWeekCreditSummary,
  fetchOrganizationAssociations,
  fetchUserApps,
  fetchWeeklyUsageBreakdown,
} from './clients'
import {
  fetchBubbleWidgetFlag,
  fetchCreditBannerFlag,
  loadReferralProgramFlag,
  readCachedReferralProgramFlag,
} from './flags'
import { fetchAccountInfo } from './info'
import { userKeys } from './keys'
import { createOrGetReferralCode, fetchReferredUsers, sendReferralInvite } from './referrals'

/** `enabled` narrows what holds anyway: nothing is asked for while nobody is signed in. */
type HookOptions<T> = QueryOptions<T> & { enabled?: boolean }

/**
 * Builds a hook from a key and a reader. `enabled` is taken out of the options because
 * `useAuthApiQuery` expects it as an argument of its own; left out, it counts as true.
 */
const authQuery =
  <T>(queryKey: () => readonly string[], read: Parameters<typeof useAuthApiQuery<T>>[1]) =>
  ({ enabled = true, ...options }: HookOptions<T> = {}) =>
    useAuthApiQuery(queryKey(), read, enabled, options)

/** The account is read again when something has been written to it, and never for its age. */
export const useAccountInfo = () =>
  useAuthApiQuery(userKeys.accountInfo(), fetchAccountInfo, true, { staleTime: Number.POSITIVE_INFINITY })

export const useOrganizationAssociations = authQuery(
  userKeys.organizationAssociations,
  fetchOrganizationAssociations,
)
export const useUserApps = authQuery(userKeys.apps, fetchUserApps)
export const useUsage = authQuery(userKeys.usage, fetchUsage)
export const useCurrentWeekCreditSummary = authQuery(
  userKeys.currentWeekCreditSummary,
  fetchCurrentWeekCreditSummary,
)
export const useWeeklyUsageBreakdown = authQuery(userKeys.weeklyUsageBreakdown, fetchWeeklyUsageBreakdown)
export const useReferralCode = authQuery(userKeys.referralCode, createOrGetReferralCode)
export const useReferredUsers = authQuery(userKeys.referredUsers, fetchReferredUsers)

/**
 * Five minutes; the kept flags stay in the cache for twice that, ten minutes, after their last
 * user has gone.
 */
const FLAG_FRESH_MS = 5 * MINUTE_MS

/**
 * Without a stored copy the initial data is undefined, and the query starts as pending.
 */
export const useReferralProgramFlag = () =>
  useQuery({
    queryKey: userKeys.referralProgramFlag(),
    queryFn: loadReferralProgramFlag,
    // The copy is shown at once, and the flag asked for anew all the same.
    initialData: readCachedReferralProgramFlag,
    initialDataUpdatedAt: 0,
    staleTime: FLAG_FRESH_MS,
    refetchOnReconnect: false,
  })

/** A flag is read once, and again only when it was invalidated or somebody asks. */
const keptFlag = {
  staleTime: FLAG_FRESH_MS,
  gcTime: 2 * FLAG_FRESH_MS,
  refetchOnWindowFocus: false,
  refetchOnReconnect: false,
  refetchOnMount: false,
} as const
/**
 * A failed read resolves to null instead of rejecting, so null is cached like any other answer.
 */
export const useCreditBannerFlag = () =>
  useQuery({ ...keptFlag, queryKey: userKeys.creditBannerFlag(), queryFn: fetchCreditBannerFlag })
export const useBubbleWidgetFlag = () =>
  useQuery({ ...keptFlag, queryKey: userKeys.bubbleWidgetFlag(), queryFn: fetchBubbleWidgetFlag })

export const useSendReferralInvite = () =>
  useAuthInvalidationMutation({
    invalidateQueryKey: userKeys.referralCode(),
    mutationFn: sendReferralInvite,
    // A refused invitation resolves with `ok: false`; the cached referral code then stays as it
    // is.
    shouldInvalidate: ({ ok }) => ok,
  })

export interface UserProfile {
  uid: string | null
  email: string
  firstName: string
  lastName: string
  plan: string
}

/**
 * Each part of the name falls back separately: with only `firstName` set and the name "Ada King
 * Lovelace", the last name becomes "King Lovelace".
 */
export function toUserProfile(account: AccountInfo | null): UserProfile | null {
  if (!account) return null
  const { user, data } = account
  // Splitting an empty name gives one empty string, so both parts end up as empty text, not
  // undefined.
  const [first = '', ...others] = user.name.trim().split(/\s+/)
  return {
    uid: user.id || null,
    email: user.email,
    firstName: data.firstName?.trim() || first,
    lastName: data.lastName?.trim() || others.join(' '),
    plan: user.plan || 'free',
  }
}

export function useUserProfile() {
  const query = useAccountInfo()
  // Undefined means still loading, null means no account. The memo keeps the same profile object
  // across renders until the account changes.
  const data = useMemo(() => (query.data === undefined ? undefined : toUserProfile(query.data)), [query.data])
  // `data` must come after the spread, or the raw account would replace the profile.
  return { ...query, data }
}
