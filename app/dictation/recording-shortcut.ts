import { useEffect, useState } from 'react'
import { getPushToTalkHotkeyShortLabel, type UserHotkeys } from '../../shared/hotkeys/vocabulary'

/** What other keyboards call the keys that are written as on an Apple keyboard. */
const KEY_NAMES: Record<string, string> = { '⇧': 'Shift', '⌃': 'Ctrl', '⌥': 'Alt', '⌘': 'Super' }

export const isAppleKeyboard = (): boolean => navigator.platform.includes('Mac')

/**
 * Names a key, or a shortcut that begins with it, as it is printed on this keyboard. Many keyboards keep Fn to
 * themselves, and another key stands for it.
 */
export function printedKey(label: string): string {
  if (isAppleKeyboard()) return label
  const key = window.WEMBRIX_FN_KEY
  const fn = key && key !== 'Fn' ? `Fn (${key})` : 'Fn'
  return label
    .replace(/^Fn\b/, fn)
    .replace(/^([LR])(?=[⇧⌃⌥⌘])/, (side) => (side === 'L' ? 'Left ' : 'Right '))
    .replace(/[⇧⌃⌥⌘]/g, (glyph) => KEY_NAMES[glyph]!)
}

/** The push-to-talk key as the user knows it, and whether that is known yet. */
export function useRecordingShortcut() {
  const [label, setLabel] = useState('Fn')
  const [isResolved, setResolved] = useState(false)

  useEffect(() => {
    const apply = (hotkeys: Partial<UserHotkeys> | null | undefined) => {
      const key = hotkeys?.pushToTalkHotKey
      if (key) setLabel(getPushToTalkHotkeyShortLabel(key))
    }
    window.conveyor.app
      .getHotkeys()
      .then(apply, () => {})
      .finally(() => setResolved(true))

    const onUpdated = (event: Event) => apply((event as CustomEvent<Partial<UserHotkeys> | null>).detail)
    window.addEventListener('wembrix:hotkeys-updated', onUpdated)
    return () => window.removeEventListener('wembrix:hotkeys-updated', onUpdated)
  }, [])
  return { label, isResolved }
}
