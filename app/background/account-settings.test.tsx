// @vitest-environment happy-dom
import { act, renderHook } from '@testing-library/react'
import { expect, it, vi } from 'vitest'
import { normalizeAccountInfo } from '../../shared/account/info'
import { resolveLocalTimezone } from '../../shared/backend/request'
import { userKeys } from '../api/account/keys'
import { createQueryClient } from '../api/query'
import { createSurroundings, playCore } from '../page.fixture'
import { useSyncUserShortcuts, useSyncUserTimezone } from './account-settings'

const id = `user_${'a'.repeat(24)}`
const rightOption = { key: 'Option', side: 'right', trigger: 'hold' }
/**
 * Waits inside `act`, so that the chained promises of a hook and the renders they cause are over
 * before anything is expected.
 */
const settled = () => act(() => new Promise((done) => setTimeout(done, 20)))

/**
 * `tell` plays a change of the account. It sets both what `window.getUser` answers and what the
 * cache holds, so a refetch cannot bring back older fields. The wrapper has to use that same
 * cache.
 */
function signIn(hasOnboarded: boolean, core: Record<string, object>) {
  const cache = createQueryClient()
  const tell = (fields: object) => {
    const record = { id, email: 'ada@example.com', ...fields }
    window.getUser = async () => record
    act(() => void cache.setQueryData(userKeys.accountInfo(), normalizeAccountInfo(record)))
  }
  playCore(core)
  return { tell, wrapper: createSurroundings({ token: id, hasOnboarded, isAuthenticated: true }, cache) }
}

it('gives this device the shortcuts of the account, each time that they change there', async () => {
  // Equal to what an account without shortcut settings yields, so the first pass reads the hotkeys
  // but sets nothing.
  let hotkeys = { primaryHotKey: 'Double+Fn', pushToTalkHotKey: 'Fn' }
  const app = {
    getHotkeys: vi.fn(async () => hotkeys),
    setHotkeys: vi.fn(async (wanted: typeof hotkeys) => {
      hotkeys = wanted
    }),
  }
  const { tell, wrapper } = signIn(true, { app })
  tell({})
  renderHook(useSyncUserShortcuts, { wrapper })
  await settled()
  expect(app.setHotkeys).not.toHaveBeenCalled()

  tell({ useOneKeyForBoth: true, talkShortcut: rightOption })
  await settled()
  expect(hotkeys).toEqual({ primaryHotKey: 'Double+RightOption', pushToTalkHotKey: 'RightOption' })
  tell({ useOneKeyForBoth: true, talkShortcut: rightOption, company_name: 'Moss' })
  await settled()
  // Two reads for three states of the account: one at the start and one after the new shortcut.
  // The company name leaves the wanted hotkeys as they were, so the task does not run again.
  expect(app.getHotkeys).toHaveBeenCalledTimes(2)
})

it('leaves the shortcuts alone while somebody is still being shown round', async () => {
  const app = { getHotkeys: vi.fn() }
  const { tell, wrapper } = signIn(false, { app })
  tell({ talkShortcut: rightOption })
  renderHook(useSyncUserShortcuts, { wrapper })
  await settled()
  // Not even a read takes place, because without onboarding there are no wanted hotkeys and the
  // task gets no key.
  expect(app.getHotkeys).not.toHaveBeenCalled()
})

it('tells the account its time zone once, whether or not that succeeds', async () => {
  const authUpdateUser = vi.fn(async () => ({ ok: false }))
  const { tell, wrapper } = signIn(true, { auth: { authUpdateUser } })
  // Both zones must differ from that of the machine running the test, or there would be nothing to
  // send. The second one brings no second call, since the task is keyed by this window's own
  // offset and not by the account's zone.
  tell({ timezone: 'Antarctica/Troll' })
  renderHook(useSyncUserTimezone, { wrapper })
  await settled()
  tell({ timezone: 'Antarctica/Vostok' })
  await settled()
  expect(authUpdateUser.mock.calls).toEqual([[{ timezone: resolveLocalTimezone() }]])
})
