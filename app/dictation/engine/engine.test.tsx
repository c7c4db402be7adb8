// @vitest-environment happy-dom
import { act, renderHook } from '@testing-library/react'
import { beforeEach, expect, it, vi } from 'vitest'
import type { DictationStatePatch } from '../../../main/ipc/schemas'
import { playCore } from '../../page.fixture'
import { useTranscription } from './transcription'

/**
 * Replaced by the hook's own listener once it subscribes through onState; calling it plays a state
 * patch from the core.
 */
let push = (_: DictationStatePatch) => {}
const dictation = {
  start: vi.fn(async () => {}),
  stop: vi.fn(async () => ({ text: 'said', incomplete: false, audio: new Int16Array() })),
  cancel: vi.fn(async () => {}),
  reset: vi.fn(async () => {}),
  getCapturedAudio: vi.fn(async () => ({ audio: Int16Array.of(16_384) })),
  onState: vi.fn((listener: typeof push) => {
    push = listener
    return () => {}
  }),
}
const save = vi.fn(async () => null)
/**
 * Read anew at each getPermissions call, so a test can change it before it mounts the hook.
 */
let microphone = { status: 'granted', canRequest: false }
const mode = 'soniox'

beforeEach(() => {
  vi.stubGlobal('fetch', async () => new Response())
  playCore({
    dictation,
    rescueStore: { save },
    app: { getPermissions: async () => ({ microphone }) },
    localTranscription: { getStatus: async () => ({ mode }) },
  })
})

const mount = async () => {
  const hook = renderHook(() => useTranscription({ userUid: 'user_a' }))
  // Lets the promises begun on mounting, such as the reading of the mode, settle before a test
  // goes on.
  await act(async () => {})
  return hook
}

it('runs one take at a time on the engine, and ends it with the screen', async () => {
  const { result, unmount } = await mount()
  await act(() => result.current.start())
  expect(dictation.start).toHaveBeenCalledWith({ deviceLabel: null, userUid: 'user_a' })
  act(() => push({ status: 'recording', transcriptCombined: 'hel' }))
  // The pushed status is 'recording', so this start returns before it reaches the engine and the
  // count stays at one.
  await act(() => result.current.start())
  expect(dictation.start).toHaveBeenCalledTimes(1)

  // The announced mode is taken in at once, but while the take is live the hook goes on showing
  // the mode pinned at its start. It shows 'local' after the push of 'idle'.
  act(
    () =>
      void window.dispatchEvent(
        new CustomEvent('local-transcription:mode-changed', { detail: { mode: 'local' } }),
      ),
  )
  expect(result.current).toMatchObject({ transcriptCombined: 'hel', transcriptionMode: 'soniox' })
  expect(await result.current.stop()).toMatchObject({ text: 'said' })
  act(() => push({ status: 'idle' }))
  expect(result.current.transcriptionMode).toBe('local')

  // Mounting has already cancelled once, to end a take left by an earlier screen; only the call
  // made by unmounting is to be counted.
  dictation.cancel.mockClear()
  unmount()
  expect(dictation.cancel).toHaveBeenCalledTimes(1)
})

it('keeps the sound of a take that died, once', async () => {
  await mount()
  act(() =>
    push({ status: 'error', rescue: { reason: 'unexpected_socket_close', transcriptSnapshot: 'half a' } }),
  )
  // The merged state still holds the rescue, but saving goes by the patch alone, and this one has
  // none.
  act(() => push({ audioLevel: 0 }))
  await expect.poll(() => save).toHaveBeenCalledTimes(1)
  expect(save).toHaveBeenCalledWith(
    expect.objectContaining({ audio: Int16Array.of(16_383), transcriptSnapshot: 'half a' }),
  )
})

it('lets the engine say that the microphone is denied', async () => {
  // With canRequest false the permission check throws without asking. The hook swallows that and
  // starts the engine all the same.
  microphone = { status: 'denied', canRequest: false }
  const { result } = await mount()
  await act(() => result.current.start())
  expect(dictation.start).toHaveBeenCalled()
})
