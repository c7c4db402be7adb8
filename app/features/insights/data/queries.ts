import { useQuery, useQueryClient } from '@tanstack/react-query'
import { useEffect } from 'react'
import { useAuthApiQuery } from '../../../api/query'
import { subscribeHistoryChanged } from '../../../api/takes/changes'
import { getHistoryPaceByMonth } from '../../../api/takes/client'
import { fetchFixesInsights, fetchUserActivity } from './answers'

/** For the page itself, whose cards come later and take what it has read. */
export const WHEN_LOOKED_AT = { refetchOnMount: 'always' } as const

const insightsKeys = {
  all: ['insights'],
  userActivity: () => ['insights', 'userActivity'],
  fixes: () => ['insights', 'fixes'],
  historyPaceByMonth: () => ['insights', 'historyPaceByMonth'],
}

/**
 * Out of date with every take. As long as there is nothing to show, it is read again at once: the first take brings it.
 * Otherwise that waits until somebody looks, at the window or at this page.
 */
export function useUserActivity() {
  const cache = useQueryClient()
  const query = useAuthApiQuery(insightsKeys.userActivity(), fetchUserActivity, true, WHEN_LOOKED_AT)
  const refetchType = query.data?.days.length === 0 ? 'active' : 'none'
  useEffect(
    () =>
      subscribeHistoryChanged(
        () => void cache.invalidateQueries({ queryKey: insightsKeys.all, refetchType }),
      ),
    [cache, refetchType],
  )
  return query
}
export const useFixesInsights = (options = {}) =>
  useAuthApiQuery(insightsKeys.fixes(), fetchFixesInsights, true, options)

/** Read from the takes on this device, and again whenever one is added or goes. */
export function useHistoryPaceByMonth() {
  const cache = useQueryClient()
  useEffect(
    () =>
      subscribeHistoryChanged(
        () => void cache.invalidateQueries({ queryKey: insightsKeys.historyPaceByMonth() }),
      ),
    [cache],
  )
  return useQuery({ queryKey: insightsKeys.historyPaceByMonth(), queryFn: getHistoryPaceByMonth })
}
