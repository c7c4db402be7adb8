// The dictation runtime's picture of the signed-in account: three resources, each loaded on demand, retried
// when it fails, and dropped when its user has gone in the meantime.

import { createListeners } from '../../../platform/listeners'
import { type CloudSttAccess, getCloudSttAccess } from '../../../shared/account/access'
import type { Usage } from '../../../shared/account/usage'
import { errorText } from '../../../shared/error-text'
import {
  resolveToneForApp,
  type ToneForApp,
  type ToneListItem,
  type ToneWithApps,
} from '../../../shared/tones/catalogue'
import { ACCOUNT_DATA_RESOURCES, type AccountDataResource, RESOURCE_QUERY_KEYS } from './resources'
import { applyAccountPatch, rollBackAccountPatch, toRuntimeAccount } from './runtime-account'
import { type AccountDataSnapshot, buildSnapshot, emptyAccountData, toToneOptions } from './snapshot'

const ACCOUNT_DATA_FRESHNESS_MS = 300_000
const RETRY_DELAYS_MS = [2000, 5000, 15_000]
const RETRY_STEADY_MS = 60_000

export interface AccountDataDeps {
  /** The raw session user; null without a valid session; rejects on any other failure. */
  fetchSessionUser(): Promise<unknown>
  fetchUsage(): Promise<Usage | null>
  fetchTones(): Promise<{ list: ToneListItem[]; withApps: ToneWithApps[] }>
  updateUser(patch: Record<string, unknown>): Promise<{ ok: boolean }>
  onUsage(usage: Usage | null): void
  /** The user's local data must go: they signed out, or somebody else signed in. */
  onUserCleared(): void
  broadcastInvalidation(queryKeys: unknown[][]): void
  now(): number
  log?(message: string, details: Record<string, unknown>): void
}

export type AccountData = ReturnType<typeof createAccountData>

export function createAccountData(deps: AccountDataDeps) {
  const { now, log = () => {} } = deps

  let state = emptyAccountData()
  let snapshot = buildSnapshot(state)
  /** Raised by every clearing; whoever began before it gives up its result. */
  let epoch = 0
  /** Whose local data there are, also when their session has ended. */
  let owner: string | null = null
  const published = createListeners<[AccountDataSnapshot, changed: readonly AccountDataResource[]]>()
  const running = new Map<AccountDataResource, { load: Promise<void>; followUp?: Promise<void> }>()
  const retries = new Map<AccountDataResource, { failures: number; timer: NodeJS.Timeout }>()

  function publish(changed: readonly AccountDataResource[]): void {
    snapshot = buildSnapshot(state)
    published.emit(snapshot, changed)
  }

  function cancelRetry(resource: AccountDataResource): void {
    const retry = retries.get(resource)
    clearTimeout(retry?.timer)
    retries.delete(resource)
  }

  function clearAll({ wipe }: { wipe: boolean }): void {
    epoch++
    running.clear()
    ACCOUNT_DATA_RESOURCES.forEach(cancelRetry)
    state = emptyAccountData()
    if (wipe) {
      owner = null
      deps.onUserCleared()
    }
    publish(ACCOUNT_DATA_RESOURCES)
  }

  const loaders: Record<AccountDataResource, () => Promise<void>> = {
    async account() {
      const startedIn = epoch
      const raw = await deps.fetchSessionUser()
      if (epoch !== startedIn) return
      const account = toRuntimeAccount(raw)
      if (!account) {
        ACCOUNT_DATA_RESOURCES.forEach(cancelRetry)
        if (state.account) clearAll({ wipe: false })
        return
      }
      const switched = owner !== null && owner !== account.userUid
      if (switched) clearAll({ wipe: true })
      owner = account.userUid
      state.account = account
      state.fetchedAt.account = now()
      publish(['account'])
      if (switched) void refresh(['usage', 'tones'])
    },
    async usage() {
      const startedIn = epoch
      const record = await deps.fetchUsage()
      if (epoch !== startedIn) return
      state.usage = { loaded: true, record }
      state.fetchedAt.usage = now()
      deps.onUsage(record)
      publish(['usage'])
    },
    async tones() {
      const startedIn = epoch
      const { list, withApps } = await deps.fetchTones()
      if (epoch !== startedIn) return
      state.tones = toToneOptions(list)
      state.tonesWithApps = withApps
      state.fetchedAt.tones = now()
      publish(['tones'])
    },
  }

  /** At most one load runs and one waits behind it, however many callers ask. */
  function refreshOne(resource: AccountDataResource): Promise<void> {
    const current = running.get(resource)
    if (current) {
      current.followUp ??= current.load.then(() => refreshOne(resource))
      return current.followUp
    }
    const startedIn = epoch
    const load = loaders[resource]()
      .then(
        () => {
          if (epoch === startedIn) cancelRetry(resource)
        },
        (error) => {
          log('account data refresh failed', {
            resource,
            error: errorText(error),
          })
          if (epoch === startedIn) scheduleRetry(resource)
        },
      )
      .finally(() => {
        if (running.get(resource)?.load === load) running.delete(resource)
      })
    running.set(resource, { load })
    return load
  }

  function scheduleRetry(resource: AccountDataResource): void {
    const failures = (retries.get(resource)?.failures ?? 0) + 1
    cancelRetry(resource)
    const timer = setTimeout(
      () => {
        if (retries.get(resource)?.timer !== timer) return
        const nobody = !state.account && !running.has('account') && !retries.has('account')
        if (resource !== 'account' && nobody) retries.delete(resource)
        else void refreshOne(resource)
      },
      RETRY_DELAYS_MS[failures - 1] ?? RETRY_STEADY_MS,
    )
    retries.set(resource, { failures, timer })
  }

  async function refresh(resources: readonly AccountDataResource[]): Promise<void> {
    await Promise.all([...new Set(resources)].map(refreshOne))
  }

  /** What the user has just chosen counts before the backend has heard of it. */
  function adopt(patch: Record<string, unknown>): void {
    if (!state.account) return
    state.account = applyAccountPatch(state.account, patch)
    publish(['account'])
  }

  return {
    get: () => snapshot,
    adopt,
    subscribe: published.add,
    refresh,
    revalidateIfStale(freshForMs = ACCOUNT_DATA_FRESHNESS_MS) {
      const time = now()
      for (const resource of ACCOUNT_DATA_RESOURCES) {
        const fetchedAt = state.fetchedAt[resource]
        // The clock may have been set back since.
        const stale = fetchedAt === null || Math.abs(time - fetchedAt) > freshForMs
        if (stale && !running.has(resource)) void refreshOne(resource)
      }
    },
    resolveToneForApp: (packageId: string | null | undefined): ToneForApp =>
      resolveToneForApp(state.tonesWithApps, packageId),
    /** Shows the change at once and takes back just its own fields when the backend refuses it. */
    async updateUser(patch: Record<string, unknown>): Promise<{ ok: boolean }> {
      const startedIn = epoch
      const before = state.account
      adopt(patch)
      const { ok } = await deps.updateUser(patch).catch(() => ({ ok: false }))
      if (!ok) {
        if (before && state.account && epoch === startedIn) {
          state.account = rollBackAccountPatch(state.account, before, patch)
          publish(['account'])
        }
        return { ok: false }
      }
      await refreshOne('account')
      deps.broadcastInvalidation(RESOURCE_QUERY_KEYS.account.map((key) => [...key]))
      return { ok: true }
    },
    /** For a sign-out: nothing of the user stays, here or on disk. */
    clear: () => clearAll({ wipe: true }),
    getCloudAccess: (): CloudSttAccess => getCloudSttAccess(state.usage.record),
  }
}
