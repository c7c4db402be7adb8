// @vitest-environment happy-dom

import { cleanup, fireEvent, render, screen, waitFor } from '@testing-library/react'
import { afterEach, beforeEach, expect, it } from 'vitest'
import { createQueryClient } from '../../../api/query'
import type { AuthContextValue } from '../../../api/session/auth'
import { createSurroundings, playCore } from '../../../page.fixture'
import { TemplatesPanel } from './templates-panel'

/**
 * The user's own style was copied from "pitch", so the Pitch card must show "Added". "Concise"
 * matches none of the own style's ids and keeps its button.
 */
const lists: Record<string, object[]> = {
  '/tone/library': [{ uid: 'pitch', label: 'Pitch' }],
  '/tone/archived': [{ uid: 'concise', label: 'Concise', source: 'system' }],
  '/tone/list': [{ uid: 'own', label: 'My pitch', copiedFromToneUid: 'pitch' }],
  '/tone/categories': [],
}
/**
 * The path that answers with a 500; null lets every list load.
 */
let broken: string | null = null
const apiFetch = async (url: string) => {
  const { pathname } = new URL(url, 'http://x')
  return pathname === broken
    ? new Response('{}', { status: 500 })
    : Response.json({ data: lists[pathname] ?? [] })
}

beforeEach(() => playCore({}))
afterEach(cleanup)

it.each([
  ['/tone/library', 'The templates', ['Concise']],
  ['/tone/archived', 'Any default styles that you moved here', ['Pitch', 'Added']],
  ['/tone/list', 'Your own styles', ['Concise', 'Pitch']],
])('shows the rest while %s cannot be read, says so, and asks again', async (path, missing, shown) => {
  broken = path
  const cache = createQueryClient()
  // Without retries a failed query settles at once, so the warning appears within the time that
  // findByText waits.
  cache.setDefaultOptions({ queries: { retry: false } })
  const session = { apiFetch, token: 'ada' } as unknown as AuthContextValue
  render(<TemplatesPanel searchQuery="" category="all" />, { wrapper: createSurroundings(session, cache) })
  await screen.findByText(new RegExp(`^${missing} couldn't be loaded`))
  // getByText throws when a text is absent or appears twice, so the call is the assertion. With
  // the own list broken, "Added" isn't expected, since nothing links Pitch to a style of the user.
  for (const text of shown) screen.getByText(text)

  // The server recovers before the click, so the one retry must bring back whatever was lacking
  // and clear the warning.
  broken = null
  fireEvent.click(screen.getByText('Try again'))
  await waitFor(() => expect(screen.queryByText(/couldn't be loaded/)).toBeNull())
  for (const text of ['Concise', 'Pitch', 'Added']) screen.getByText(text)
})
