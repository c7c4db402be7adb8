// @vitest-environment happy-dom
import { renderHook } from '@testing-library/react'
import { expect, it, vi } from 'vitest'
import { createSurroundings, playCore } from '../page.fixture'
import { useDeleteLocalSpeechHistory } from './delete'
import { storedTake } from './take.fixture'

// The account knows the take as 'theirs' while this device still calls it 'local-1', so deleting
// only the local id would leave the account's copy behind.
it('deletes a take whose answer was lost also from an account that has it under another id', async () => {
  const createdAt = '2026-01-01T10:00:00Z'
  const processesTexts = [{ toneName: 'Email', processText: 'Hello.', createdAt }]
  const recording = { id: 'local-1', updatedAt: createdAt, isSent: true }
  playCore({
    db: {
      upsertHistoryServerRecords: async () => [{ oldUid: 'local-1', newUid: 'theirs' }],
      getHistory: async (uid: string) => storedTake({ uid }),
      deleteHistory: async () => {},
    },
    rescueStore: { list: async () => [recording], remove: async () => {} },
  })
  const asked = vi.fn()
  const apiFetch = async (url: string | URL, { method = 'GET' }: { method?: string } = {}) => {
    asked(method, new URL(url).pathname)
    // Each request gets this same successful answer, the DELETE for 'local-1' too, so the hook
    // doesn't throw and goes on to the recording and the stored take.
    return Response.json({ data: { items: [{ uid: 'theirs', processesTexts, createdAt }], total: 1 } })
  }
  const wrapper = createSurroundings({ apiFetch, token: 'ada' })
  const { result } = renderHook(useDeleteLocalSpeechHistory, { wrapper })
  await result.current.mutateAsync(['local-1'])
  // The hook asks for 'local-1' first, so a last DELETE for 'theirs' shows that the other id was
  // found and used.
  expect(asked).toHaveBeenLastCalledWith('DELETE', '/transcription/history/theirs')
})
