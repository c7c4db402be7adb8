import { useEffect, useState } from 'react'
import type { WidgetCommand } from '../../../../main/ipc/notifications'
import { getToggleTapToken, type UserHotkeys } from '../../../../shared/hotkeys/vocabulary'
import { useWidgetCommands } from '../../../dictation/widget-commands'
import type { ShortcutsPhase } from '../places'

/**
 * How long a key that was pressed is drawn as down, unless it starts a take: nobody tells of the release after a mere
 * tap.
 */
const TAP_MS = 200

const isTest = ({ action, nativeTrigger }: WidgetCommand, phase: ShortcutsPhase): boolean =>
  phase === 'primary'
    ? action === 'start-recording' && nativeTrigger === 'fn_key'
    : action === 'toggle-recording'

/** Watches the real keyboard while the shortcuts are shown. */
export function useShortcutTest(phase: ShortcutsPhase | null, hotkeys: UserHotkeys) {
  const [tested, setTested] = useState({ primary: false, secondary: false })
  const [press, setPress] = useState<'none' | 'tap' | 'hold'>('none')
  const shownKey = phase === 'primary' ? 'Fn' : getToggleTapToken(hotkeys.primaryHotKey)
  const isShownKey = shownKey === hotkeys.pushToTalkHotKey

  useWidgetCommands((command) => {
    if (phase && isTest(command, phase)) setTested((before) => ({ ...before, [phase]: true }))
    if (command.action === 'prepare-recording') setPress('tap')
    if (command.action === 'start-recording') setPress('hold')
    if (command.action === 'stop-recording') setPress('none')
  }, phase !== null)
  useEffect(() => {
    if (press !== 'tap') return
    const timer = setTimeout(() => setPress('none'), TAP_MS)
    return () => clearTimeout(timer)
  }, [press])

  return {
    isTested: phase !== null && tested[phase],
    /** Whether the key that is shown is down right now. */
    isKeyDown: isShownKey && press !== 'none',
    beginAnew: () => setTested({ primary: false, secondary: false }),
  }
}
