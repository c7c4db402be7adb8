import { useEffect, useState } from 'react'
import { blockWhileDictating } from '../session-lock'
import { LANGUAGE_LOCKED_MESSAGE, useLanguage, useUpdateLanguage } from './languages'

/** The account's output language, or the one just chosen while it is being saved. */
export function useLanguageChoice(): [string, (language: string) => void] {
  const saved = useLanguage().data ?? ''
  const { mutateAsync: save } = useUpdateLanguage()
  const [pending, setPending] = useState<string | null>(null)

  useEffect(() => {
    if (saved === pending) setPending(null)
  }, [saved, pending])

  async function choose(language: string): Promise<void> {
    if (blockWhileDictating(LANGUAGE_LOCKED_MESSAGE)) return
    setPending(language)
    const { ok } = await save(language)
    // A later choice is none of this one's business.
    if (!ok) setPending((current) => (current === language ? null : current))
  }
  return [pending ?? saved, (language) => void choose(language)]
}
