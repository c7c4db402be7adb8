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
const NOTHING_TESTED = { primary: '', secondary: '' }

/** Whether this is the gesture that the phase asks for, made with its key. */
function isTest(
  { action, nativeTrigger }: WidgetCommand,
  phase: ShortcutsPhase,
  hotkeys: UserHotkeys,
): boolean {
  if (phase === 'secondary') return action === 'toggle-recording'
  const trigger = hotkeys.pushToTalkHotKey === 'Fn' ? 'fn_key' : undefined
  return action === 'start-recording' && nativeTrigger === trigger
}

/** Watches the real keyboard while the shortcuts are shown. */
export function useShortcutTest(phase: ShortcutsPhase | null, hotkeys: UserHotkeys) {
  /** The shortcuts that were tried. Another one that is picked afterwards has not been. */
  const [tested, setTested] = useState(NOTHING_TESTED)
  const [press, setPress] = useState<'none' | 'tap' | 'hold'>('none')
  const { primaryHotKey, pushToTalkHotKey } = hotkeys
  const shown = phase === 'primary' ? pushToTalkHotKey : primaryHotKey
  const isShownKey = phase === 'primary' || getToggleTapToken(primaryHotKey) === pushToTalkHotKey

  useWidgetCommands((command) => {
    if (phase && isTest(command, phase, hotkeys)) setTested((before) => ({ ...before, [phase]: shown }))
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
    isTested: phase !== null && tested[phase] === shown,
    /** Whether the key that is shown is down right now. */
    isKeyDown: isShownKey && press !== 'none',
    beginAnew: () => setTested(NOTHING_TESTED),
  }
}
