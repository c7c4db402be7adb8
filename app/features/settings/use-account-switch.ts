import { useEffect, useState } from 'react'
import type { AuthResult } from '../../../main/ipc/schemas'
import { useAccountInfo } from '../../api/account/hooks'
import { useAuth } from '../../api/session/auth'

interface AccountSwitchOptions {
  field: 'saveAudio' | 'saveTranscriptionHistory'
  save(value: boolean): Promise<AuthResult>
  /** For a failure that has no text of its own. */
  failed: string
}

/** A switch of the account: it shows what was chosen while that is saved, and what holds when it could not be. */
export function useAccountSwitch({ field, save, failed }: AccountSwitchOptions) {
  const { isAuthenticated } = useAuth()
  const { data: account, isLoading } = useAccountInfo()
  const [pending, setPending] = useState<boolean | null>(null)
  const [failure, setFailure] = useState<{ wanted: boolean; text: string } | null>(null)
  const saved = account?.data[field]
  const isUnread = isAuthenticated && !isLoading && saved === undefined
  /** Unless the account turns out to have it all the same. */
  const error = failure && failure.wanted !== saved ? failure.text : null

  useEffect(() => {
    if (saved === pending) setPending(null)
  }, [saved, pending])

  async function change(value: boolean): Promise<AuthResult> {
    setFailure(null)
    setPending(value)
    const result = await save(value)
    if (!result.ok) {
      setPending(null)
      setFailure({ wanted: value, text: result.message?.trim() || failed })
    }
    return result
  }

  return {
    /** Nothing while the account has not been read. */
    saved,
    value: pending ?? saved,
    disabled: !isAuthenticated || saved === undefined,
    /** Below the description. */
    note: isAuthenticated ? null : 'Sign in to change this setting.',
    error: error ?? (isUnread ? "This setting couldn't be read. Check your connection." : null),
    clearError: () => setFailure(null),
    change,
  }
}
