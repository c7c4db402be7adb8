import { ACCOUNT_DATA_RESOURCES, type AccountDataResource } from '../../ipc/schemas/dictation-runtime'

export { ACCOUNT_DATA_RESOURCES, type AccountDataResource }

/** The window's query keys that stand for each resource. */
export const RESOURCE_QUERY_KEYS: Record<AccountDataResource, string[][]> = {
  account: [['user', 'accountInfo']],
  usage: [['user', 'usage']],
  tones: [
    ['tones', 'list'],
    ['tones', 'with-apps'],
  ],
}

/** The resources that the window reloads when it invalidates these queries. */
export function resourcesForQueryKeys(queryKeys: unknown[]): AccountDataResource[] {
  const keys = queryKeys.filter((key) => Array.isArray(key) && key.length > 0) as unknown[][]
  const covers = (own: string[], key: unknown[]) =>
    own.slice(0, key.length).every((part, at) => part === key[at])
  return ACCOUNT_DATA_RESOURCES.filter((resource) =>
    RESOURCE_QUERY_KEYS[resource].some((own) => keys.some((key) => covers(own, key))),
  )
}
