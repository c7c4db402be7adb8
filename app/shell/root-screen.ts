import type { SessionState } from '../api/session/session'

export type RootScreen = 'loading' | 'auth' | 'onboarding' | 'main'

type RootFacts = Pick<SessionState, 'token' | 'isLoading' | 'hasOnboarded' | 'hasResolvedOnboarding'> & {
  /** Nothing of another user is left on this device. */
  isDeviceReady: boolean
}

export function resolveRootScreen(session: RootFacts): RootScreen {
  const { token, isLoading, hasOnboarded, hasResolvedOnboarding, isDeviceReady } = session
  if (isLoading || (token && !(hasResolvedOnboarding && isDeviceReady))) return 'loading'
  if (!token) return 'auth'
  return hasOnboarded ? 'main' : 'onboarding'
}
