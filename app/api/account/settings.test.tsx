// @vitest-environment happy-dom
import { QueryClient } from '@tanstack/react-query'
import { renderHook } from '@testing-library/react'
import { expect, it } from 'vitest'
import { normalizeAccountInfo } from '../../../shared/account/info'
import { createSurroundings, playCore } from '../../page.fixture'
import { userKeys } from './hooks'
import { useUpdateUserModelPreference } from './settings'

const account = (id: string, more = {}) =>
  normalizeAccountInfo({ id, email: `${id}@example.com`, sttModel: 'basic', ...more })

it.each([
  ['takes back what the backend refuses', null, account('ada')],
  [
    'and nothing that has changed meanwhile',
    account('ada', { sttModel: 'pro', persona: 'new' }),
    account('ada', { persona: 'new' }),
  ],
  ['gives the next person nothing of the one before', account('noah'), account('noah')],
])('%s', async (_, meanwhile, after) => {
  const cache = new QueryClient()
  const shown = () => cache.getQueryData(userKeys.accountInfo())
  cache.setQueryData(userKeys.accountInfo(), account('ada'))
  playCore({
    auth: {
      async authUpdateUser() {
        expect(shown()).toMatchObject({ data: { sttModel: 'pro' } })
        if (meanwhile) cache.setQueryData(userKeys.accountInfo(), meanwhile)
        return { ok: false }
      },
    },
  })
  const { result } = renderHook(() => useUpdateUserModelPreference('sttModel'), {
    wrapper: createSurroundings({}, cache),
  })
  await result.current.mutateAsync('pro')
  expect(shown()).toEqual(after)
})
