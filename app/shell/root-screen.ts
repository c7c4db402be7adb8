import { useState } from 'react'
import type { SessionState } from '../api/session/session'

export type RootScreen = 'loading' | 'auth' | 'onboarding' | 'main'

type RootFacts = Pick<SessionState, 'token' | 'isLoading' | 'hasOnboarded' | 'hasResolvedOnboarding'> & {
  /** Whether nothing of another user is left on this device. */
  isDeviceReady: boolean
}

export function resolveRootScreen(session: RootFacts): RootScreen {
  const { token, isLoading, hasOnboarded, hasResolvedOnboarding, isDeviceReady } = session
  if (isLoading || (token && !(hasResolvedOnboarding && isDeviceReady))) return 'loading'
  if (!token) return 'auth'
  return hasOnboarded ? 'main' : 'onboarding'
}

/**
 * Chooses what the window shows. Onboarding stays until it has ended by itself: the account is marked as set up before
 * the last words are said.
 */
export function useRootScreen(facts: RootFacts): { screen: RootScreen; endOnboarding(): void } {
  const { token } = facts
  const resolved = resolveRootScreen(facts)
  const [newcomer, setNewcomer] = useState<string | null>(null)
  if (resolved === 'onboarding' && token && newcomer !== token) setNewcomer(token)
  if (resolved === 'auth' && newcomer) setNewcomer(null)
  const isShownRound = resolved === 'main' && newcomer === token
  return { screen: isShownRound ? 'onboarding' : resolved, endOnboarding: () => setNewcomer(null) }
}
