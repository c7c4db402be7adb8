import { type KeyboardEvent, useEffect, useRef, useState } from 'react'

type Use = (button: HTMLButtonElement) => void

const isMeantForButton = ({ key, ctrlKey, altKey, metaKey }: KeyboardEvent) =>
  /^( |Enter|Arrow.*)$/.test(key) && !ctrlKey && !altKey && !metaKey

/**
 * For a button that opens a list. Few of a page's lists are ever opened, and each costs a lot: until it is first
 * used, a plain button stands in for the real one, which then takes its place and is given the click or the key.
 */
export function useOpener(load: () => Promise<void>) {
  const button = useRef<HTMLButtonElement>(null)
  const [firstUse, setFirstUse] = useState<Use | null>(null)
  useEffect(() => {
    if (!firstUse || !button.current) return
    button.current.focus()
    firstUse(button.current)
  }, [firstUse])

  const begin = (use: Use) => void load().then(() => setFirstUse((earlier: Use | null) => earlier ?? use))
  const loadAhead = () => void load()
  return {
    isUsed: firstUse !== null,
    /** The ref that the real button gets. */
    button,
    standIn: {
      onPointerEnter: loadAhead,
      onFocus: loadAhead,
      onClick: () => begin((button) => button.click()),
      onKeyDown(event: KeyboardEvent): void {
        if (!isMeantForButton(event)) return
        event.preventDefault()
        const key = new window.KeyboardEvent('keydown', event.nativeEvent)
        begin((button) => button.dispatchEvent(key))
      },
    },
  }
}
