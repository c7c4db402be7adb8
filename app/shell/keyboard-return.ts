import { useEffect } from 'react'

/**
 * A control that is disabled while it works loses the keyboard to nobody. It gets it back afterwards, unless somebody
 * has gone on meanwhile.
 */
export function useKeyboardReturn(): void {
  useEffect(() => {
    let atWork: HTMLElement | null = null
    const enabled = new MutationObserver(() => {
      if (!atWork || atWork.matches(':disabled')) return
      if (document.activeElement === document.body) atWork.focus()
      enabled.disconnect()
    })
    const onFocusOut = ({ target }: FocusEvent) => {
      if (!(target instanceof HTMLElement) || !target.matches(':disabled')) return
      atWork = target
      enabled.observe(document.body, { subtree: true, attributeFilter: ['disabled'] })
    }
    document.addEventListener('focusout', onFocusOut)
    return () => {
      enabled.disconnect()
      document.removeEventListener('focusout', onFocusOut)
    }
  }, [])
}
