// @vitest-environment happy-dom
import { QueryClient, QueryClientProvider } from '@tanstack/react-query'
import { act, renderHook } from '@testing-library/react'
import type { ReactNode } from 'react'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { AuthContext, type AuthContextValue } from '../api/session/auth'
import { createStandAloneConveyor } from '../api/stand-alone'
import { useLocalTranscription } from './mode-switch'
import { markTranscriptionModeReconciled } from './transcription-mode'

const toasts = vi.hoisted(() => ({ custom: vi.fn() }))
vi.mock('sonner', () => ({ toast: toasts }))

const setMode = vi.fn<(mode: string) => Promise<void>>()
const authUpdateUser = vi.fn(async () => ({ ok: true }))
const wrapper = ({ children }: { children: ReactNode }) => (
  <QueryClientProvider client={new QueryClient()}>
    <AuthContext value={{ token: null } as AuthContextValue}>{children}</AuthContext>
  </QueryClientProvider>
)

beforeEach(() => {
  vi.useFakeTimers()
  const conveyor = createStandAloneConveyor()
  const localTranscription = { getStatus: async () => ({}), setMode }
  Object.assign(window, { conveyor: { ...conveyor, localTranscription, auth: { authUpdateUser } } })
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
  expect(toasts.custom).toHaveBeenCalledOnce()
  expect(authUpdateUser).not.toHaveBeenCalled()
})
