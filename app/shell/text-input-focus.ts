import { useEffect } from 'react'

const NOT_TEXT = ['button', 'checkbox', 'file', 'hidden', 'radio']

function isTextInput(element: EventTarget | null): boolean {
  if (element instanceof HTMLTextAreaElement) return !element.disabled && !element.readOnly
  if (element instanceof HTMLInputElement) {
    return !element.disabled && !element.readOnly && !NOT_TEXT.includes(element.type)
  }
  return element instanceof HTMLElement && element.isContentEditable
}

/** Tells the core whether a text field has the focus: it offers its Edit menu while there is text to edit. */
export function useTextInputFocusReports(): void {
  useEffect(() => {
    const send = (focused: boolean) => void window.conveyor.window.setTextInputFocused(focused)
    const sendCurrent = () => send(isTextInput(document.activeElement))
    const onFocusIn = ({ target }: FocusEvent) => send(isTextInput(target))
    // The next element has the focus only when this event has been handled.
    const onFocusOut = () => setTimeout(sendCurrent)
    const onBlur = () => send(false)

    sendCurrent()
    document.addEventListener('focusin', onFocusIn)
    document.addEventListener('focusout', onFocusOut)
    window.addEventListener('blur', onBlur)
    return () => {
      document.removeEventListener('focusin', onFocusIn)
      document.removeEventListener('focusout', onFocusOut)
      window.removeEventListener('blur', onBlur)
      send(false)
    }
  }, [])
}
