// @vitest-environment happy-dom
import { act, renderHook } from '@testing-library/react'
import { expect, it, vi } from 'vitest'
import { normalizeAccountInfo } from '../../shared/account/info'
import { userKeys } from '../api/account/keys'
import { createQueryClient } from '../api/query'
import { createSurroundings, playCore } from '../page.fixture'
import { useSyncUserAppVersion } from './app-version'

it('tells the account its version once, though a device with another version does the same', async () => {
  const cache = createQueryClient()
  const id = `user_${'a'.repeat(24)}`
  const tell = async (appVersion: string) => {
    const record = { id, email: 'ada@example.com', appVersion }
    window.getUser = async () => record
    await act(async () => {
      cache.setQueryData(userKeys.accountInfo(), normalizeAccountInfo(record))
      await new Promise((done) => setTimeout(done, 20))
    })
  }
  const authUpdateUser = vi.fn(async () => ({ ok: true }))
  playCore({ auth: { authUpdateUser }, app: { version: async () => '1.0.0' } })
  await tell('1.1.0')
  renderHook(useSyncUserAppVersion, { wrapper: createSurroundings({ token: id }, cache) })
  await expect.poll(() => authUpdateUser).toHaveBeenCalledOnce()
  for (const version of ['1.0.0', '1.1.0']) await tell(version)
  expect(authUpdateUser).toHaveBeenCalledOnce()
})
