// @vitest-environment happy-dom
import { QueryClient } from '@tanstack/react-query'
import { renderHook } from '@testing-library/react'
import { expect, it } from 'vitest'
import { normalizeAccountInfo } from '../../../shared/account/info'
import { createSurroundings, playCore } from '../../page.fixture'
import { userKeys } from './keys'
import { useUpdateUserModelPreference } from './settings'

/**
 * The id matters because the rollback compares user ids, and 'basic' is the value that the write
 * to 'pro' replaces.
 */
const account = (id: string) => normalizeAccountInfo({ id, email: `${id}@example.com`, sttModel: 'basic' })

it.each([
  ['takes back what the backend refuses', 'ada'],
  ['gives the next person nothing of the one before', 'noah'],
])('%s', async (_, signedIn) => {
  const cache = new QueryClient()
  const shown = () => cache.getQueryData(userKeys.accountInfo())
  cache.setQueryData(userKeys.accountInfo(), account('ada'))
  playCore({
    auth: {
      async authUpdateUser() {
        expect(shown()).toMatchObject({ data: { sttModel: 'pro' } })
        // Another person signs in while the write is still under way. The ids then differ, so the
        // refused write must leave Noah's record alone instead of putting Ada's back.
        if (signedIn !== 'ada') cache.setQueryData(userKeys.accountInfo(), account(signedIn))
        return { ok: false }
      },
    },
  })
  const { result } = renderHook(() => useUpdateUserModelPreference('sttModel'), {
    wrapper: createSurroundings({}, cache),
  })
  await result.current.mutateAsync('pro')
  expect(shown()).toEqual(account(signedIn))
  // A refused write marks the entry as outdated too, so the account is read again even though the
  // old value is back.
  expect(cache.getQueryState(userKeys.accountInfo())).toMatchObject({ isInvalidated: true })
})
