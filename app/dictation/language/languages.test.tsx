// @vitest-environment happy-dom

import { act, renderHook, waitFor } from '@testing-library/react'
import { expect, it, vi } from 'vitest'
import { createQueryClient } from '../../api/query'
import type { AuthContextValue } from '../../api/session/auth'
import { createSurroundings, playCore } from '../../page.fixture'
import { useLanguageChoice } from './language-choice'
import { LANGUAGE_PRESETS, useLanguageOptions } from './languages'

it('asks for the languages again that could not be read', async () => {
  const languages = [{ label: 'Swahili', value: 'Swahili' }]
  let isDown = true
  const apiFetch = vi.fn(async () =>
    isDown ? new Response('', { status: 503 }) : Response.json({ data: languages }),
  )
  const cache = createQueryClient()
  cache.setDefaultOptions({ queries: { retry: false } })
  const wrapper = createSurroundings({ token: 'ada', apiFetch } as unknown as AuthContextValue, cache)
  const first = renderHook(useLanguageOptions, { wrapper })
  await waitFor(() => expect(apiFetch).toHaveBeenCalled())
  await act(async () => {})
  expect(first.result.current.data).toBe(LANGUAGE_PRESETS)

  isDown = false
  const next = renderHook(useLanguageOptions, { wrapper })
  await waitFor(() => expect(next.result.current.data).toEqual(languages))
})

it('shows the language that the account has, also when its answer was lost', async () => {
  let outputLanguage = 'English'
  window.getUser = async () => ({ id: 'ada', email: 'ada@example.com', outputLanguage })
  const authUpdateUser = async () => {
    outputLanguage = 'German'
    return { ok: false }
  }
  playCore({ auth: { authUpdateUser } })
  const { result } = renderHook(useLanguageChoice, { wrapper: createSurroundings({ token: 'ada' }) })
  await waitFor(() => expect(result.current[0]).toBe('English'))
  await act(() => result.current[1]('German'))
  await waitFor(() => expect(result.current[0]).toBe('German'))
})
