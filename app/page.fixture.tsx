import { QueryClientProvider } from '@tanstack/react-query'
import type { ReactNode } from 'react'
import { createQueryClient } from './api/query'
import { AuthContext, type AuthContextValue } from './api/session/auth'
import { createStandAloneConveyor } from './api/stand-alone'

/** What stands around everything in the window, for tests: a cache, and the session as far as the test needs it. */
export function createSurroundings(session: Partial<AuthContextValue> = {}, cache = createQueryClient()) {
  return ({ children }: { children: ReactNode }) => (
    <QueryClientProvider client={cache}>
      <AuthContext value={session as AuthContextValue}>{children}</AuthContext>
    </QueryClientProvider>
  )
}

/** A core that has these operations; everything else answers as little as a page on its own needs. */
export function playCore(groups: Record<string, object>): void {
  Object.assign(window, { conveyor: { ...createStandAloneConveyor(), ...groups } })
}
