// The core keeps its own copy of account, usage and styles: it is told when the window has fetched new ones.

import { hashKey, type QueryClient, type QueryKey } from '@tanstack/react-query'
import type { AccountDataResource } from '../../main/ipc/schemas'
import { userKeys } from '../api/account/keys'
import { subscribeToAnswers } from '../api/query'
import { toneKeys } from '../api/tones/hooks'

const RESOURCES = new Map<string, AccountDataResource>([
  [hashKey(userKeys.accountInfo()), 'account'],
  [hashKey(userKeys.usage()), 'usage'],
  [hashKey(toneKeys.list), 'tones'],
])

function resourceForQueryKey(queryKey: QueryKey): AccountDataResource | null {
  const known = RESOURCES.get(hashKey(queryKey))
  if (known) return known
  const prefix = queryKey.slice(0, toneKeys.withAppsPrefix.length)
  return hashKey(prefix) === hashKey(toneKeys.withAppsPrefix) ? 'tones' : null
}

/** While a window opens, it reads what the core has just read for itself, so nothing is told. */
const OPENING_MS = 10_000

/**
 * Tells which of the core's data has changed with a window's answer. Equal data keeps its identity in the cache, so
 * reading it again without anything new is not told.
 */
function createDataChangeTracker(resourceOf: (queryKey: QueryKey) => AccountDataResource | null) {
  const known = new Map<string, unknown>()
  return {
    resolve(queryHash: string, queryKey: QueryKey, data: unknown): AccountDataResource | null {
      const resource = resourceOf(queryKey)
      if (!resource || data === undefined || known.get(queryHash) === data) return null
      const isNews = known.has(queryHash) || performance.now() > OPENING_MS
      known.set(queryHash, data)
      return isNews ? resource : null
    },
  }
}

export function reportDataChanges(
  cache: QueryClient,
  notify: (resource: AccountDataResource) => void,
): () => void {
  const tracker = createDataChangeTracker(resourceForQueryKey)
  return subscribeToAnswers(cache, ({ queryHash, queryKey, state }) => {
    const resource = tracker.resolve(queryHash, queryKey, state.data)
    if (resource) notify(resource)
  })
}
