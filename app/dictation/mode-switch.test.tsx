// @vitest-environment happy-dom

import { act, renderHook } from '@testing-library/react'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { createSurroundings, playCore } from '../page.fixture'
import { useLocalTranscription } from './mode-switch'
import { markTranscriptionModeReconciled } from './transcription-mode'

const showErrorToast = vi.hoisted(() => vi.fn())
vi.mock('../components/ui/toasts', () => ({ showErrorToast }))

const setMode = vi.fn<(mode: string) => Promise<void>>()
const authUpdateUser = vi.fn(async () => ({ ok: true }))
const wrapper = createSurroundings({ token: null })

beforeEach(() => {
  vi.useFakeTimers()
  playCore({ localTranscription: { getStatus: async () => ({}), setMode }, auth: { authUpdateUser } })
  markTranscriptionModeReconciled('soniox')
})
afterEach(() => void vi.useRealTimers())

it('shows the new mode at once, and the old one again when the core refuses', async () => {
  const { result } = renderHook(useLocalTranscription, { wrapper })
  setMode.mockRejectedValueOnce(new Error('No speech recognition here'))
  await act(() => result.current.switchMode('macos-speech'))
  expect(result.current.mode).toBe('macos-speech')

  await act(() => vi.advanceTimersByTimeAsync(400))
  expect(result.current.mode).toBe('soniox')
  expect(showErrorToast).toHaveBeenCalledOnce()
  expect(authUpdateUser).not.toHaveBeenCalled()
})

it('keeps to the new mode while another page opens and the core has not heard of it yet', async () => {
  const getStatus = async () => ({ mode: 'soniox' })
  playCore({ localTranscription: { getStatus, setMode }, auth: { authUpdateUser } })
  const { result } = renderHook(useLocalTranscription, { wrapper })
  await act(async () => {})
  await act(() => result.current.switchMode('macos-speech'))
  await act(async () => void renderHook(useLocalTranscription, { wrapper }))
  expect(result.current.mode).toBe('macos-speech')
})
