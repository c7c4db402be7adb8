import { useEffect, useRef, useState } from 'react'
import { showErrorToast } from '../../../components/ui/toasts'
import {
  findLanguageOption,
  useLanguage,
  useLanguageOptions,
  useUpdateLanguage,
} from '../../../dictation/language/languages'

const SAVE_DELAY_MS = 600

/**
 * Gives the language as it stands in the field. It is saved when nobody has typed for a moment, even if the step has
 * been left by then.
 */
export function useOutputLanguage(): [string, (language: string) => void] {
  const { data: saved } = useLanguage()
  const { data: options } = useLanguageOptions()
  const { mutateAsync: save } = useUpdateLanguage()
  const [language, setLanguage] = useState('English')
  const timer = useRef<ReturnType<typeof setTimeout>>(undefined)
  const hasBegun = useRef(false)

  useEffect(() => {
    if (hasBegun.current || !saved) return
    hasBegun.current = true
    setLanguage(findLanguageOption(options, saved)?.label ?? saved)
  }, [saved, options])
  useEffect(() => () => clearTimeout(timer.current), [])

  function change(text: string): void {
    hasBegun.current = true
    setLanguage(text)
    const wanted = text.trim()
    if (!wanted) return
    clearTimeout(timer.current)
    timer.current = setTimeout(async () => {
      const { ok } = await save(wanted).catch(() => ({ ok: false }))
      if (!ok) showErrorToast("Couldn't save your language. Please try again.")
    }, SAVE_DELAY_MS)
  }
  return [language, change]
}
