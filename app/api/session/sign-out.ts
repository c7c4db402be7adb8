import { type QueryClient, useQueryClient } from '@tanstack/react-query'
import { useCallback } from 'react'
import { useAuth } from './auth'
import { clearBrowserStorage, clearUserSpecificData } from './local-data'
import { LAST_USER_ID_KEY } from './user-switch'

/** Without these, the next sign-in could not tell whose device this was or which takes were only tried out. */
const SURVIVING_KEYS = [LAST_USER_ID_KEY, 'wembrix.onboardingTranscriptionUids']

function clearPreferences(): void {
  const kept = SURVIVING_KEYS.map((key) => [key, localStorage.getItem(key)] as const)
  localStorage.clear()
  sessionStorage.clear()
  for (const [key, value] of kept) if (value) localStorage.setItem(key, value)
}

async function clearDevice(cache: QueryClient): Promise<void> {
  clearPreferences()
  cache.clear()
  await clearUserSpecificData()
  await clearBrowserStorage()
}

/** Signing out on purpose leaves nothing of the user on this device. Nobody waits for it. */
export function useLogout(): () => void {
  const { signOut } = useAuth()
  const cache = useQueryClient()
  return useCallback(() => void signOut().finally(() => clearDevice(cache)), [signOut, cache])
}
