import { useEffect, useState } from 'react'
import { getPushToTalkHotkeyShortLabel, type UserHotkeys } from '../../shared/hotkeys/vocabulary'

/** The key to press: many keyboards keep Fn to themselves, and another key stands for it. */
export const printedKey = (label: string): string => (label === 'Fn' && window.WEMBRIX_FN_KEY) || label

/** The push-to-talk key as the user knows it, and whether that is known yet. */
export function useRecordingShortcut() {
  const [label, setLabel] = useState('Fn')
  const [isResolved, setResolved] = useState(false)

  useEffect(() => {
    let isMounted = true
    const apply = (hotkeys: Partial<UserHotkeys> | null | undefined) => {
      const key = hotkeys?.pushToTalkHotKey
      if (isMounted && key) setLabel(getPushToTalkHotkeyShortLabel(key))
    }
    window.conveyor.app
      .getHotkeys()
      .then(apply, () => {})
      .finally(() => isMounted && setResolved(true))

    const onUpdated = (event: Event) => apply((event as CustomEvent<Partial<UserHotkeys> | null>).detail)
    window.addEventListener('wembrix:hotkeys-updated', onUpdated)
    return () => {
      isMounted = false
      window.removeEventListener('wembrix:hotkeys-updated', onUpdated)
    }
  }, [])
  return { label, isResolved }
}
