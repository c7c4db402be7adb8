import { useQuery, useQueryClient } from '@tanstack/react-query'
import { useEffect } from 'react'
import { useAuthApiQuery } from '../../../api/query'
import { subscribeHistoryChanged } from '../../../api/takes/changes'
import { getHistoryPaceByMonth } from '../../../api/takes/client'
import { fetchFixesInsights, fetchUserActivity } from './answers'

const insightsKeys = {
  all: ['insights'],
  userActivity: () => ['insights', 'userActivity'],
  fixes: () => ['insights', 'fixes'],
  historyPaceByMonth: () => ['insights', 'historyPaceByMonth'],
}

/** Read again with every take as long as there is nothing to show: the first one brings it. */
export function useUserActivity() {
  const cache = useQueryClient()
  const query = useAuthApiQuery(insightsKeys.userActivity(), fetchUserActivity)
  const isEmpty = query.data?.days.length === 0
  useEffect(() => {
    if (isEmpty)
      return subscribeHistoryChanged(() => void cache.invalidateQueries({ queryKey: insightsKeys.all }))
  }, [cache, isEmpty])
  return query
}
export const useFixesInsights = () => useAuthApiQuery(insightsKeys.fixes(), fetchFixesInsights)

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
