import { useEffect } from 'react'

const SETTLE_MS = 60

const isLiving = (place: Element): boolean => !place.matches(':disabled') && !place.closest('[inert]')

function focus(place: HTMLElement): void {
  place.focus({ preventScroll: true })
  if (document.activeElement === place) return
  // No control, but Tab goes on from there.
  place.tabIndex = -1
  place.style.outline = 'none'
  place.focus({ preventScroll: true })
  const restore = () => {
    place.removeAttribute('tabindex')
    place.style.outline = ''
  }
  place.addEventListener('blur', restore, { once: true })
}

/** The control itself comes first. */
function placesAround(control: HTMLElement): HTMLElement[] {
  const places: HTMLElement[] = []
  for (let at = control; at.parentElement && at !== document.body; at = at.parentElement) places.push(at)
  return places
}

/**
 * The keyboard is never left nowhere. When the control that has it is disabled or goes, the nearest living place around
 * takes over. A control that was only at work gets the keyboard back, unless somebody has gone on meanwhile.
 */
export function useKeyboardReturn(): void {
  useEffect(() => {
    /** The focused control and what it stands in, then the same of earlier ones, which may have opened its dialog. */
    let places: HTMLElement[] = []
    let standIn: Element | null = null
    let isOurs = false
    let timer: ReturnType<typeof setTimeout> | undefined

    function settle(): void {
      timer = undefined
      places = places.filter(({ isConnected }) => isConnected)
      const { activeElement, body } = document
      const next = places.find(isLiving)
      if (!next || next === activeElement || (activeElement !== body && activeElement !== standIn)) return
      isOurs = true
      focus(next)
      isOurs = false
      standIn = next
    }

    // Looks a moment later: a dialog or list that closes moves the focus by itself first.
    const changes = new MutationObserver(() => {
      timer ??= setTimeout(settle, SETTLE_MS)
    })
    const onFocusIn = ({ target }: FocusEvent) => {
      if (isOurs) return
      const before = places.filter(({ isConnected }) => isConnected)
      places = [...new Set([...placesAround(target as HTMLElement), ...before])]
    }
    const onFocusOut = ({ target, relatedTarget }: FocusEvent) => {
      if (isOurs || relatedTarget) return
      // A click beside the control gives the focus up for good. Behind other windows, the control keeps it.
      if (document.activeElement !== target && isLiving(target as Element)) places = []
    }
    changes.observe(document.body, { subtree: true, childList: true, attributeFilter: ['disabled'] })
    document.addEventListener('focusin', onFocusIn)
    document.addEventListener('focusout', onFocusOut)
    return () => {
      clearTimeout(timer)
      changes.disconnect()
      document.removeEventListener('focusin', onFocusIn)
      document.removeEventListener('focusout', onFocusOut)
    }
  }, [])
}
