// @vitest-environment happy-dom

import { act, renderHook, waitFor } from '@testing-library/react'
import { expect, it } from 'vitest'
import { normalizeAccountInfo } from '../../../../shared/account/info'
import { userKeys } from '../../../api/account/keys'
import { createQueryClient } from '../../../api/query'
import { createSurroundings, playCore } from '../../../page.fixture'
import { useProfile } from './use-profile'

// Both rows get the same refusal from the update call and differ only in what the account holds
// afterwards. If it still has Northwind, the Southwind in the form counts as a change and the
// message shows. If it has Southwind, form and account agree, so the error is null.
it.each([
  ['is refused', 'Northwind', 'Not now.'],
  ['was saved, though the answer was lost', 'Southwind', null],
])('tells of a change that %s', async (_, kept, error) => {
  let company = 'Northwind'
  window.getUser = async () => ({ id: 'ada', email: 'ada@example.com', company_name: company })
  const authUpdateUser = async () => {
    company = kept
    return { ok: false, message: 'Not now.' }
  }
  playCore({ auth: { authUpdateUser }, app: { broadcastQueryInvalidation: async () => {} } })
  const { result } = renderHook(useProfile, { wrapper: createSurroundings({ token: 'ada' }) })
  await waitFor(() => expect(result.current.form.company).toBe('Northwind'))

  act(() => result.current.edit({ company: 'Southwind' }))
  await act(() => result.current.save())
  // hasChanges is also false while the account is being read again, so this waits until the
  // reading has settled.
  await waitFor(() => expect(result.current).toMatchObject({ error, hasChanges: error !== null }))
  expect(result.current.form.company).toBe('Southwind')
})

it('keeps what somebody is writing while another device changes the account', async () => {
  const cache = createQueryClient()
  const tell = (company_name: string) => {
    const record = { id: 'ada', email: 'ada@example.com', designation: 'Product lead', company_name }
    // Writing into the cache stands in for a new answer about the account, without any request.
    act(() => void cache.setQueryData(userKeys.accountInfo(), normalizeAccountInfo(record)))
  }
  tell('Northwind')
  const { result } = renderHook(useProfile, { wrapper: createSurroundings({ token: 'ada' }, cache) })
  // Only the designation differs from what the form was filled with, so it alone is laid over the
  // new account, and the untouched company follows to Southwind.
  act(() => result.current.edit({ designation: 'Captain' }))
  tell('Southwind')
  await waitFor(() => expect(result.current.form.company).toBe('Southwind'))
  expect(result.current.form.designation).toBe('Captain')
})

it('has the persona that was written before the settings were closed, until it is saved or given up', async () => {
  playCore({})
  window.getUser = async () => ({ id: 'ada', email: 'ada@example.com', persona: 'Brief.' })
  const open = () => renderHook(useProfile, { wrapper: createSurroundings({ token: 'ada' }) })
  const first = open()
  await waitFor(() => expect(first.result.current.savedPersona).toBe('Brief.'))
  act(() => first.result.current.editPersona('Brief and warm.'))
  expect(first.result.current).toMatchObject({ hasChanges: true, isPersonaEarlier: false })
  // Unmounting drops the state of the hook, so the text that the second one shows has to come from
  // storage.
  first.unmount()

  const { result } = open()
  await waitFor(() => expect(result.current).toMatchObject({ hasChanges: true, isPersonaEarlier: true }))
  expect(result.current.persona).toBe('Brief and warm.')
  // Null forgets the stored text too, which the third mount below proves: it finds none on its
  // first render.
  act(() => result.current.editPersona(null))
  expect(result.current).toMatchObject({ persona: null, hasChanges: false, isPersonaEarlier: false })
  expect(open().result.current.persona).toBeNull()
})
