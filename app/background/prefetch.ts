/*
 * Warms the query cache before any page asks for its data, in two independent steps. The referral
 * flag is loaded whether or not somebody is signed in, first from what is stored and then afresh.
 * The account's own data waits for a token and is then requested all at once, each reader under
 * the query key that its page can look up.
 */
import { type QueryKey, useQueryClient } from '@tanstack/react-query'
import { useEffect } from 'react'
import { fetchUsage } from '../../shared/account/usage'
import type { ApiFetch } from '../../shared/backend/request'
import { dictionaryKeys, fetchDictionaryList } from '../../shared/dictionary/entries'
import { getOsForApiFromNavigator } from '../analytics/client'
import { fetchSubscription, fetchUserStats } from '../api/account/clients'
import { loadReferralProgramFlag, readCachedReferralProgramFlag } from '../api/account/flags'
import { fetchAccountInfo } from '../api/account/info'
import { userKeys } from '../api/account/keys'
import { useAuth } from '../api/session/auth'
import { fetchLibraryTones, fetchToneList, fetchTonesWithApps } from '../api/tones/client'
import { toneKeys } from '../api/tones/hooks'

type Reader = (apiFetch: ApiFetch) => Promise<unknown>

/** The data that the sidebar, home, the styles and the dictionary show first. */
function firstNeeded(): [QueryKey, Reader][] {
  // The same value goes into the query key and the request for tones with their apps, so an answer
  // is filed under the system it was asked for.
  const os = getOsForApiFromNavigator()
  return [
    [userKeys.accountInfo(), fetchAccountInfo],
    [userKeys.stats(), fetchUserStats],
    [userKeys.subscription(), fetchSubscription],
    [userKeys.usage(), fetchUsage],
    [toneKeys.list, fetchToneList],
    [toneKeys.withApps(os), (apiFetch) => fetchTonesWithApps(apiFetch, os)],
    [toneKeys.library('all'), (apiFetch) => fetchLibraryTones(apiFetch, 'all')],
    [dictionaryKeys.list, fetchDictionaryList],
  ]
}

/**
 * Fills the cache, so that pages have their data when they are first drawn. What failed here is asked for again by its
 * page.
 */
export function usePrefetchOnStartup(): void {
  const cache = useQueryClient()
  const { token, apiFetch } = useAuth()

  useEffect(() => {
    const queryKey = userKeys.referralProgramFlag()
    const stored = readCachedReferralProgramFlag()
    // The time 0 marks the stored flag as long out of date: it can be shown at once, and the
    // prefetch below still asks for a new one. A value already in the cache is newer and is left
    // alone.
    if (stored && !cache.getQueryData(queryKey)) cache.setQueryData(queryKey, stored, { updatedAt: 0 })
    void cache.prefetchQuery({ queryKey, queryFn: loadReferralProgramFlag })
  }, [cache])

  useEffect(() => {
    if (!token) return
    for (const [queryKey, read] of firstNeeded()) {
      // A prefetch swallows its own error, so one failed reader neither stops the others nor
      // leaves a rejected promise.
      void cache.prefetchQuery({ queryKey, queryFn: () => read(apiFetch) })
    }
  }, [cache, token, apiFetch])
}
