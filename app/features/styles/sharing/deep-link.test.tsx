// @vitest-environment happy-dom

import { act, cleanup, renderHook } from '@testing-library/react'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import type { AuthContextValue } from '../../../api/session/auth'
import { createSurroundings, playCore } from '../../../page.fixture'
import { useStyleShareDeepLink } from './use-style-share-deep-link'

/**
 * Unless a test says otherwise, each import succeeds and names no sharer.
 */
const apiFetch = vi.fn(async (_url: string, _init?: { body?: unknown }) =>
  Response.json({ data: { uid: 'new', label: 'Pitch' } }),
)
/**
 * Reads the share ids from the request bodies, so the list shows both the order of the imports and
 * any repeats.
 */
const imported = () => apiFetch.mock.calls.map(([, init]) => JSON.parse(init!.body as string).shareId)

/**
 * The hook's subscription replaces this, so links can be opened only after start.
 */
let open = (_link: { shareId: string }) => {}
/**
 * The parked id stands for a link that was opened before the hook could listen.
 */
const start = async (enabled: boolean, parked: string | null) => {
  playCore({
    app: {
      onStyleShareDeepLink(listener: typeof open) {
        open = listener
        return () => {}
      },
      consumePendingStyleShare: async () => parked,
      broadcastQueryInvalidation: async () => {},
    },
  })
  const wrapper = createSurroundings({ apiFetch, token: 'ada' } as unknown as AuthContextValue)
  const hook = renderHook(useStyleShareDeepLink, { initialProps: { enabled }, wrapper })
  await settle()
  return hook
}
/**
 * The short wait inside act lets promises and the effects that follow them finish before anything
 * is checked.
 */
const settle = () => act(() => new Promise((done) => setTimeout(done, 5)))
const openLink = async (shareId: string) => {
  act(() => open({ shareId }))
  await settle()
}

beforeEach(() => void apiFetch.mockClear())
afterEach(cleanup)

it('waits for somebody to add the style for, and adds the last one that was opened', async () => {
  const { rerender } = await start(false, 'first2')
  await openLink('second')
  expect(imported()).toEqual([])
  rerender({ enabled: true })
  await settle()
  await openLink('second')
  // "second" replaces "first2" while nobody is there to add it for, and opening it again after its
  // import does nothing.
  expect(imported()).toEqual(['second'])
})

it('tries a link again that could not be opened', async () => {
  await start(true, null)
  apiFetch.mockResolvedValueOnce(new Response('{}', { status: 500 }))
  await openLink('broken')
  await openLink('broken')
  await openLink('broken')
  // The first try fails and is forgotten, the second succeeds and the third is ignored: three
  // openings, two requests.
  expect(imported()).toEqual(['broken', 'broken'])
})
