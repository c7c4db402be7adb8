import { useQuery } from '@tanstack/react-query'
import { useMemo } from 'react'
import type { AccountInfo } from '../../../shared/account/info'
import { fetchUsage } from '../../../shared/account/usage'
import { type QueryOptions, useAuthApiQuery, useAuthInvalidationMutation } from '../query'
import {
  fetchCurrentWeekCreditSummary,
  fetchOrganizationAssociations,
  fetchUserApps,
  fetchWeeklyUsageBreakdown,
} from './clients'
import {
  type AdminFeatureFlag,
  fetchBubbleWidgetFlag,
  fetchCreditBannerFlag,
  loadReferralProgramFlag,
  readCachedReferralProgramFlag,
} from './flags'
import { fetchAccountInfo } from './info'
import { createOrGetReferralCode, fetchReferredUsers, sendReferralInvite } from './referrals'

const key = (name: string) => () => ['user', name] as const
export const userKeys = {
  all: ['user'] as const,
  accountInfo: key('accountInfo'),
  organizationAssociations: key('organizationAssociations'),
  stats: key('stats'),
  apps: key('apps'),
  subscription: key('subscription'),
  usage: key('usage'),
  currentWeekCreditSummary: key('currentWeekCreditSummary'),
  weeklyUsageBreakdown: key('weeklyUsageBreakdown'),
  referralCode: key('referralCode'),
  referredUsers: key('referredUsers'),
  referralProgramFlag: key('referralProgramFlag'),
  creditBannerFlag: key('creditBannerFlag'),
  bubbleWidgetFlag: key('bubbleWidgetFlag'),
}

/** `enabled` narrows what holds anyway: nothing is asked for while nobody is signed in. */
type HookOptions<T> = QueryOptions<T> & { enabled?: boolean }

const authQuery =
  <T>(queryKey: () => readonly string[], read: Parameters<typeof useAuthApiQuery<T>>[1]) =>
  ({ enabled = true, ...options }: HookOptions<T> = {}) =>
    useAuthApiQuery(queryKey(), read, enabled, options)

/** Never stale by age: every write invalidates it. */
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

export const useReferralProgramFlag = (options: QueryOptions<AdminFeatureFlag | null> = {}) =>
  useQuery({
    // Shown at once, and asked for anew all the same.
    initialData: readCachedReferralProgramFlag,
    initialDataUpdatedAt: 0,
    ...options,
    queryKey: userKeys.referralProgramFlag() as readonly unknown[],
    queryFn: loadReferralProgramFlag,
  })

type Flag<F extends () => Promise<unknown>> = Awaited<ReturnType<F>>
export const useCreditBannerFlag = (options: QueryOptions<Flag<typeof fetchCreditBannerFlag>> = {}) =>
  useQuery({
    ...options,
    queryKey: userKeys.creditBannerFlag() as readonly unknown[],
    queryFn: fetchCreditBannerFlag,
  })
export const useBubbleWidgetFlag = (options: QueryOptions<Flag<typeof fetchBubbleWidgetFlag>> = {}) =>
  useQuery({
    ...options,
    queryKey: userKeys.bubbleWidgetFlag() as readonly unknown[],
    queryFn: fetchBubbleWidgetFlag,
  })

export const useSendReferralInvite = () =>
  useAuthInvalidationMutation({
    invalidateQueryKey: userKeys.referralCode(),
    mutationFn: sendReferralInvite,
    shouldInvalidate: ({ ok }) => ok,
  })

export interface UserProfile {
  uid: string | null
  email: string
  firstName: string
  lastName: string
  plan: string
}

export function toUserProfile(account: AccountInfo | null): UserProfile | null {
  if (!account) return null
  const { user, data } = account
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
  const data = useMemo(() => (query.data === undefined ? undefined : toUserProfile(query.data)), [query.data])
  return { ...query, data }
}
