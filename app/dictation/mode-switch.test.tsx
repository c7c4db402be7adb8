// @vitest-environment happy-dom

import { act, renderHook } from '@testing-library/react'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { normalizeAccountInfo } from '../../shared/account/info'
import { userKeys } from '../api/account/keys'
import { createQueryClient } from '../api/query'
import { createSurroundings, playCore } from '../page.fixture'
import { useLocalTranscription } from './mode-switch'
import { followCoreMode, markTranscriptionModeReconciled } from './transcription-mode'

const showErrorToast = vi.hoisted(() => vi.fn())
vi.mock('../components/ui/toasts', () => ({ showErrorToast }))

const setMode = vi.fn<(mode: string) => Promise<void>>()
const authUpdateUser = vi.fn(async () => ({ ok: true }))
const cache = createQueryClient()
const wrapper = createSurroundings({ token: null }, cache)

beforeEach(() => {
  vi.useFakeTimers()
  cache.clear()
  authUpdateUser.mockClear()
  playCore({ localTranscription: { getStatus: async () => ({}), setMode }, auth: { authUpdateUser } })
  markTranscriptionModeReconciled('soniox')
})
afterEach(() => void vi.useRealTimers())

it('tells the core at once and the account later, and takes the mode back when the core refuses', async () => {
  const { result } = renderHook(useLocalTranscription, { wrapper })
  await act(() => result.current.switchMode('macos-speech'))
  expect([result.current.mode, setMode.mock.calls]).toEqual(['macos-speech', [['macos-speech']]])
  expect(authUpdateUser).not.toHaveBeenCalled()
  await act(() => vi.advanceTimersByTimeAsync(400))
  expect(authUpdateUser).toHaveBeenCalledExactlyOnceWith({ sttModel: 'local:apple:speech' })

  setMode.mockRejectedValueOnce(new Error('No speech recognition here'))
  await act(() => result.current.switchMode('soniox'))
  await act(() => vi.advanceTimersByTimeAsync(400))
  expect(result.current.mode).toBe('macos-speech')
  expect(showErrorToast).toHaveBeenCalledOnce()
  expect(authUpdateUser).toHaveBeenCalledOnce()
})

it('takes a press on Basic for a choice while Basic runs for want of credits, and saves it once', async () => {
  const account = normalizeAccountInfo({ id: 'ada', email: 'a@b.c', sttModel: 'cloud:soniox:stt-rt-v5' })
  cache.setQueryData(userKeys.accountInfo(), account)
  markTranscriptionModeReconciled('macos-speech')
  const { result } = renderHook(useLocalTranscription, { wrapper })
  for (const pause of [100, 500, 500]) {
    await act(() => result.current.switchMode('macos-speech'))
    await act(() => vi.advanceTimersByTimeAsync(pause))
  }
  expect(authUpdateUser).toHaveBeenCalledExactlyOnceWith({ sttModel: 'local:apple:speech' })
})

it('hears nothing that the core said before it knew of the last choice', async () => {
  let answer = () => {}
  setMode.mockReturnValueOnce(
    new Promise((done) => {
      answer = done
    }),
  )
  const { result } = renderHook(useLocalTranscription, { wrapper })
  await act(() => void result.current.switchMode('macos-speech'))
  act(() => followCoreMode('soniox'))
  expect(result.current.mode).toBe('macos-speech')
  await act(async () => answer())
  act(() => followCoreMode('soniox'))
  expect(result.current.mode).toBe('soniox')
})
