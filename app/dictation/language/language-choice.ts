import { useEffect, useState } from 'react'
import type { AuthResult } from '../../../main/ipc/schemas'
import { blockWhileDictating } from '../session-lock'
import { LANGUAGE_LOCKED_MESSAGE, useLanguage, useUpdateLanguage } from './languages'

/**
 * Gives the account's output language, or the one just chosen while it is being saved, and the way to choose another.
 * Choosing tells how that went, or null when it has to wait for the end of a dictation, of which the user has been
 * told.
 */
export function useLanguageChoice(): [string, (language: string) => Promise<AuthResult | null>] {
  const saved = useLanguage().data ?? ''
  const { mutateAsync: save } = useUpdateLanguage()
  const [pending, setPending] = useState<string | null>(null)

  useEffect(() => {
    if (saved === pending) setPending(null)
  }, [saved, pending])

  async function choose(language: string): Promise<AuthResult | null> {
    if (blockWhileDictating(LANGUAGE_LOCKED_MESSAGE)) return null
    setPending(language)
    const result = await save(language)
    // A later choice, which may be on its way by now, stays.
    if (!result.ok) setPending((current) => (current === language ? null : current))
    return result
  }
  return [pending ?? saved, choose]
}
