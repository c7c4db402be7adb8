import { getTapTokenName, getTapTokenShortLabel } from '../../../shared/hotkeys/vocabulary'
import { isAppleKeyboard, printedKey } from '../recording-shortcut'

export type ShortcutAction = 'hold' | 'single' | 'double'

/** Names a key as somebody finds it on the keyboard here, such as "Left Shift". */
export const nameOfKey = (token: string): string =>
  isAppleKeyboard() ? getTapTokenName(token) : printedKey(getTapTokenShortLabel(token))

/** Says in one sentence what to do with the key. */
export function describeShortcut(action: ShortcutAction, token: string) {
  const key = nameOfKey(token)
  if (action === 'hold') {
    return (
      <>
        <strong>Hold {key}</strong> while speaking. Release to stop.
      </>
    )
  }
  const tap = action === 'single' ? 'Tap' : 'Double-tap'
  return (
    <>
      <strong>
        {tap} {key}
      </strong>{' '}
      to start. <strong>{tap}</strong> again to stop.
    </>
  )
}
