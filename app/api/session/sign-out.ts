import { useQueryClient } from '@tanstack/react-query'
import { useCallback } from 'react'
import { useAuth } from './auth'
import { clearDevice } from './clearing'

/** Signs out and removes everything of the user from this device. Nobody has to wait for it. */
export function useLogout(): () => void {
  const { signOut } = useAuth()
  const cache = useQueryClient()
  return useCallback(() => void signOut().finally(() => clearDevice(cache)), [signOut, cache])
}
