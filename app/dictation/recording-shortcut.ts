import { useEffect, useState } from 'react'
import {
  DEFAULT_HOTKEYS,
  getPushToTalkHotkeyShortLabel,
  printedLabel,
  type UserHotkeys,
} from '../../shared/hotkeys/vocabulary'

export const isAppleKeyboard = (): boolean => navigator.platform.includes('Mac')

/** Names a key, or a shortcut that begins with it, as it is printed on this keyboard. */
export const printedKey = (label: string): string =>
  isAppleKeyboard() ? label : printedLabel(label, window.WEMBRIX_FN_KEY)

/** The user's keys, the label of the one that is held, and whether they are known yet. */
export function useRecordingShortcut() {
  const [hotkeys, setHotkeys] = useState(DEFAULT_HOTKEYS)
  const [isResolved, setResolved] = useState(false)

  useEffect(() => {
    const apply = (stored: Partial<UserHotkeys> | null | undefined) => {
      if (!stored) return
      setHotkeys((known) => ({
        primaryHotKey: stored.primaryHotKey || known.primaryHotKey,
        pushToTalkHotKey: stored.pushToTalkHotKey || known.pushToTalkHotKey,
      }))
    }
    window.conveyor.app
      .getHotkeys()
      .then(apply, () => {})
      .finally(() => setResolved(true))

    const onUpdated = (event: Event) => apply((event as CustomEvent<Partial<UserHotkeys> | null>).detail)
    window.addEventListener('wembrix:hotkeys-updated', onUpdated)
    return () => window.removeEventListener('wembrix:hotkeys-updated', onUpdated)
  }, [])
  return { hotkeys, label: getPushToTalkHotkeyShortLabel(hotkeys.pushToTalkHotKey), isResolved }
}
