import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest'
import type { Usage } from '../../../shared/account/usage'
import { type AccountDataDeps, createAccountData } from './data'
import { resourcesForQueryKeys } from './resources'

const person = (id: string, more = {}) => ({ id, email: `${id}@b.c`, ...more })

function setUp({ updateUser = async () => ({ ok: true }) }: Partial<AccountDataDeps> = {}) {
  const deps = {
    fetchSessionUser: vi.fn(async (): Promise<unknown> => person('ada')),
    fetchUsage: vi.fn(async (): Promise<Usage | null> => null),
    fetchTones: vi.fn(async () => ({ list: [], withApps: [] })),
    updateUser,
    onUsage: vi.fn(),
    onUserCleared: vi.fn(),
    broadcastInvalidation: vi.fn(),
    now: Date.now,
  }
  const data = createAccountData(deps)
  const changes: string[] = []
  data.subscribe((_, changed) => changes.push(changed.join()))
  return { deps, data, changes }
}

/** A reply that arrives when the test says so. */
function later<T>() {
  let resolve!: (value: T) => void
  const promise = new Promise<T>((done) => {
    resolve = done
  })
  return { promise, resolve }
}

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

describe('loading', () => {
  it('joins callers: one load runs, one waits', async () => {
    const first = later<null>()
    const { deps, data } = setUp()
    deps.fetchUsage.mockReturnValueOnce(first.promise)
    const all = [1, 2, 3, 4].map(() => data.refresh(['usage', 'usage']))
    first.resolve(null)
    await Promise.all(all)
    expect(deps.fetchUsage).toHaveBeenCalledTimes(2)
  })

  it('drops what arrives after the sign-out', async () => {
    const slow = later<unknown>()
    const { deps, data, changes } = setUp()
    deps.fetchSessionUser.mockReturnValue(slow.promise)
    const load = data.refresh(['account'])
    data.clear()
    slow.resolve(person('ada'))
    await load
    expect(data.get().account).toBeNull()
    expect(changes).toEqual(['account,usage,tones'])
  })

  it('tries again ever more slowly, and from the start after a success', async () => {
    const { deps, data } = setUp()
    await data.refresh(['account'])
    deps.fetchTones.mockRejectedValue(new Error('down'))
    await data.refresh(['tones'])
    for (const [ms, calls] of [
      [1999, 1],
      [1, 2],
      [5000, 3],
      [15_000, 4],
      [60_000, 5],
      [60_000, 6],
    ] as const) {
      await vi.advanceTimersByTimeAsync(ms)
      expect(deps.fetchTones).toHaveBeenCalledTimes(calls)
    }
    deps.fetchTones.mockResolvedValueOnce({ list: [], withApps: [] })
    await vi.advanceTimersByTimeAsync(60_000)
    await data.refresh(['tones'])
    await vi.advanceTimersByTimeAsync(2000)
    expect(deps.fetchTones).toHaveBeenCalledTimes(9)
  })

  it('asks nothing for nobody', async () => {
    const { deps, data } = setUp()
    deps.fetchSessionUser.mockResolvedValue(null)
    deps.fetchUsage.mockRejectedValue(new Error('signed out'))
    await data.refresh(['usage'])
    await vi.advanceTimersByTimeAsync(300_000)
    expect(deps.fetchUsage).toHaveBeenCalledTimes(1)
  })

  it('reloads what is older than five minutes', async () => {
    const { deps, data } = setUp()
    await data.refresh(['account', 'usage', 'tones'])
    vi.setSystemTime(Date.now() + 300_000)
    data.revalidateIfStale()
    expect(deps.fetchUsage).toHaveBeenCalledTimes(1)
    vi.setSystemTime(Date.now() + 1)
    data.revalidateIfStale()
    expect(deps.fetchUsage).toHaveBeenCalledTimes(2)

    await vi.advanceTimersByTimeAsync(0)
    vi.setSystemTime(Date.now() - 3_600_000)
    data.revalidateIfStale()
    expect(deps.fetchUsage).toHaveBeenCalledTimes(3)
  })
})

describe('the user', () => {
  it('who is gone leaves an empty picture but keeps the local data', async () => {
    const { deps, data, changes } = setUp()
    await data.refresh(['account'])
    deps.fetchSessionUser.mockResolvedValue(null)
    await data.refresh(['account'])
    await data.refresh(['account'])
    expect(changes).toEqual(['account', 'account,usage,tones'])
    expect(deps.onUserCleared).not.toHaveBeenCalled()
  })

  it('who comes back finds what is theirs, and anybody else nothing of it', async () => {
    const { deps, data } = setUp()
    for (const [user, wipes] of [
      [person('ada'), 0],
      [null, 0],
      [person('ada'), 0],
      [null, 0],
      [person('bob'), 1],
    ] as const) {
      deps.fetchSessionUser.mockResolvedValue(user)
      await data.refresh(['account'])
      expect(deps.onUserCleared).toHaveBeenCalledTimes(wipes)
    }
  })

  it('who is another finds nothing of the one before', async () => {
    const { deps, data, changes } = setUp()
    await data.refresh(['account'])
    deps.fetchSessionUser.mockResolvedValue(person('bob'))
    await data.refresh(['account'])
    await vi.advanceTimersByTimeAsync(0)
    expect(deps.onUserCleared).toHaveBeenCalledOnce()
    expect(changes).toEqual(['account', 'account,usage,tones', 'account', 'usage', 'tones'])
  })

  it('counts as onboarded unless the account says otherwise', async () => {
    const { deps, data } = setUp()
    await data.refresh(['account'])
    expect(data.get().account?.hasOnboarded).toBe(true)
    deps.fetchSessionUser.mockResolvedValue(person('ada', { has_onboarded: false }))
    await data.refresh(['account'])
    expect(data.get().account?.hasOnboarded).toBe(false)
  })
})

describe('a changed setting', () => {
  it('shows at once, and the windows reload when it is stored', async () => {
    const { deps, data } = setUp()
    await data.refresh(['account'])
    const write = data.updateUser({ sttModel: ' local:apple:speech ' })
    expect(data.get().account?.sttModel).toBe('local:apple:speech')
    expect(await write).toEqual({ ok: true })
    expect(deps.broadcastInvalidation).toHaveBeenCalledWith([['user', 'accountInfo']])
  })

  it('is taken back alone when the backend refuses it', async () => {
    const answer = later<{ ok: boolean }>()
    const { deps, data } = setUp({ updateUser: () => answer.promise })
    deps.fetchSessionUser.mockResolvedValue(person('ada', { sttModel: 'old' }))
    await data.refresh(['account'])
    const write = data.updateUser({ sttModel: 'new' })
    deps.fetchSessionUser.mockResolvedValue(person('ada', { sttModel: 'new', defaultTone: 'mail' }))
    await data.refresh(['account'])
    answer.resolve({ ok: false })
    expect(await write).toEqual({ ok: false })
    expect(data.get().account).toMatchObject({ sttModel: 'old', defaultToneId: 'mail' })
  })

  it('is no business of whoever has signed in since', async () => {
    const answer = later<{ ok: boolean }>()
    const { deps, data } = setUp({ updateUser: () => answer.promise })
    await data.refresh(['account'])
    const write = data.updateUser({ sttModel: 'new' })
    deps.fetchSessionUser.mockResolvedValue(person('noah', { sttModel: 'own' }))
    await data.refresh(['account'])
    answer.resolve({ ok: false })
    await write
    expect(data.get().account?.sttModel).toBe('own')
  })
})

it.each([
  [[['user']], ['account', 'usage']],
  [[['tones', 'with-apps', 'macos']], ['tones']],
  [[['user', 'accountInfo', 'extra']], ['account']],
  [[[]], []],
  [['user'], []],
])('knows what the queries %j stand for', (keys, resources) => {
  expect(resourcesForQueryKeys(keys)).toEqual(resources)
})
