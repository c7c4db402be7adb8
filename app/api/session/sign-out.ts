import { useQueryClient } from '@tanstack/react-query'
import { useCallback } from 'react'
import { useAuth } from './auth'
import { clearDevice } from './clearing'

/** Signs out for good: nothing of the user stays on this device. Nobody waits for it. */
export function useLogout(): () => void {
  const { signOut } = useAuth()
  const cache = useQueryClient()
  return useCallback(() => void signOut().finally(() => clearDevice(cache)), [signOut, cache])
}
