// Server data in the window: one cache, the two ways to read through it, and the way a change reaches every
// other window.

import {
  type Query,
  QueryCache,
  QueryClient,
  type QueryKey,
  type QueryState,
  type UseQueryOptions,
  type UseQueryResult,
  useMutation,
  useQuery,
  useQueryClient,
} from '@tanstack/react-query'
import { type ReactNode, useEffect } from 'react'
import type { ApiFetch } from '../../shared/backend/request'
import { HOUR_MS } from '../../shared/durations'
import { isNavigatorOffline } from './connectivity'
import { FRESH_MS } from './freshness'
import { useAuth } from './session/auth'

/** A failure marks what was known before as out of date. */
const isUnanswered = ({ state }: Query): boolean => state.isInvalidated || state.data == null

export function createQueryClient(): QueryClient {
  return new QueryClient({
    queryCache: new QueryCache({
      // Failures are counted since the last answer that said something.
      onSuccess(data, query) {
        if (data && query.state.errorUpdateCount > 0) query.setState({ errorUpdateCount: 0 })
      },
    }),
    defaultOptions: {
      queries: {
        staleTime: FRESH_MS,
        retry: 1,
        refetchOnWindowFocus: false,
        // The usual mode would hold requests back while offline and leave screens waiting with nothing to show.
        networkMode: 'always',
        // The rest is still as good as before the outage, which may have been that of a single route.
        refetchOnReconnect: isUnanswered,
      },
      mutations: { networkMode: 'always' },
    },
  })
}

type QueryFunction<T> = (apiFetch: ApiFetch) => Promise<T>
export type QueryOptions<T> = Omit<UseQueryOptions<T, Error, T, QueryKey>, 'queryKey' | 'queryFn'>

const ASK_AGAIN_MS = 15_000

/** The pause before a query that got no answer is asked again by itself. It doubles with each time. */
export function askAgainMs({ state }: { state: Omit<QueryState, 'error' | 'fetchFailureReason'> }): number {
  const failures = state.errorUpdateCount + (state.data ? 0 : state.dataUpdateCount)
  return Math.min(ASK_AGAIN_MS * 2 ** Math.max(0, failures - 1), HOUR_MS)
}

/** Refusals of what another device has done already: a thing is gone, or it is there. */
const DONE_ELSEWHERE = [404, 409]

/**
 * Null is an answer that says nothing: it is never fresh, and is asked for again by itself. It never takes the place of
 * one that said something.
 */
const saysNothing = ({ state }: { state: { data?: unknown; error: unknown } }): boolean =>
  state.data === null || state.error instanceof NothingSaid

class NothingSaid extends Error {}

function useApiQuery<T>(
  queryKey: QueryKey,
  queryFunction: QueryFunction<T>,
  apiFetch: ApiFetch,
  enabled = true,
  options: QueryOptions<T> = {},
): UseQueryResult<T> {
  const { staleTime = FRESH_MS } = options
  return useQuery({
    refetchInterval: (query) => saysNothing(query) && askAgainMs(query),
    ...options,
    staleTime: (query) =>
      saysNothing(query) ? 0 : typeof staleTime === 'function' ? staleTime(query) : staleTime,
    queryKey,
    async queryFn({ client }) {
      const answer = await queryFunction(apiFetch)
      if (answer === null && client.getQueryData(queryKey)) throw new NothingSaid()
      return answer
    },
    enabled,
  })
}

/** A query that runs only while somebody is signed in. */
export function useAuthApiQuery<T>(
  queryKey: QueryKey,
  queryFunction: QueryFunction<T>,
  enabled = true,
  options?: QueryOptions<T>,
): UseQueryResult<T> {
  const { apiFetch, token } = useAuth()
  return useApiQuery(queryKey, queryFunction, apiFetch, enabled && Boolean(token), options)
}

interface InvalidationMutationOptions<Variables, Result> {
  invalidateQueryKey: QueryKey
  mutationFn(apiFetch: ApiFetch, variables: Variables): Promise<Result>
  shouldInvalidate?(result: Result): boolean
  /** Called when this window has loaded the changed data again. */
  onInvalidated?(): void
}

export function useAuthInvalidationMutation<Variables, Result>({
  invalidateQueryKey,
  mutationFn,
  shouldInvalidate,
  onInvalidated,
}: InvalidationMutationOptions<Variables, Result>) {
  const { apiFetch } = useAuth()
  const cache = useQueryClient()
  /** While there is no connection the data is only marked as out of date, and loaded when the network is back. */
  const reload = () => {
    const refetchType = isNavigatorOffline() ? 'none' : 'active'
    void cache.invalidateQueries({ queryKey: invalidateQueryKey, refetchType }).then(onInvalidated)
  }
  return useMutation<Result, Error, Variables>({
    async mutationFn(variables) {
      let isAnswered = true
      const send: ApiFetch = async (...request) => {
        isAnswered = false
        const response = await apiFetch(...request)
        isAnswered = response.status < 500 && !DONE_ELSEWHERE.includes(response.status)
        return response
      }
      try {
        return await mutationFn(send, variables)
      } finally {
        // What a write changes is read again also without a clear answer: it may have been done all the same.
        if (!isAnswered) reload()
      }
    },
    // The reloading is not returned, so that the write counts as finished before it is through.
    onSuccess(result) {
      if (!shouldInvalidate || shouldInvalidate(result)) reload()
    },
  })
}

/** Calls back for every answer that a query gets, and not for what the window itself puts into the cache. */
export const subscribeToAnswers = (cache: QueryClient, onAnswer: (query: Query) => void): (() => void) =>
  cache.getQueryCache().subscribe((event) => {
    if (event.type === 'updated' && event.action.type === 'success' && !event.action.manual) {
      onAnswer(event.query)
    }
  })

/** Has every open window load these queries again, and the core what it keeps of them. */
export function broadcastInvalidation(queryKeys: QueryKey[]): void {
  void window.conveyor.app.broadcastQueryInvalidation(queryKeys.map((key) => [...key])).catch(() => {})
}

function subscribeToQuerySync(cache: QueryClient): () => void {
  const invalidate = (event: Event) => {
    const { queryKeys = [] } = (event as CustomEvent<{ queryKeys?: QueryKey[] } | null>).detail ?? {}
    for (const queryKey of queryKeys) void cache.invalidateQueries({ queryKey })
  }
  window.addEventListener('wembrix:query-invalidate', invalidate)
  return () => window.removeEventListener('wembrix:query-invalidate', invalidate)
}

export function QuerySyncProvider({ cache, children }: { cache: QueryClient; children: ReactNode }) {
  useEffect(() => subscribeToQuerySync(cache), [cache])
  return children
}
