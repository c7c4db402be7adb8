import {
  formatHotkey,
  getTapTokenShortLabel,
  getToggleMode,
  getToggleTapToken,
  isUnifiedTrigger,
  type UserHotkeys,
} from '../../../shared/hotkeys/vocabulary'
import { KeyCap } from '../../components/ui/key-cap'
import { isAppleKeyboard, printedKey, useRecordingShortcut } from '../recording-shortcut'

/** Names the key that is held while speaking. */
export const holdKeyOf = ({ pushToTalkHotKey }: UserHotkeys): string =>
  printedKey(getTapTokenShortLabel(pushToTalkHotKey))

/** What begins a take that goes on by itself, and ends it again: a gesture, and the key that it is for. */
export function handsFreeOf({ primaryHotKey }: UserHotkeys) {
  const token = getToggleTapToken(primaryHotKey)
  if (!token) return { gesture: 'hold', key: formatHotkey(primaryHotKey, isAppleKeyboard()) } as const
  const gesture = getToggleMode(primaryHotKey) === 'single' ? 'tap' : 'double-tap'
  return { gesture, key: printedKey(getTapTokenShortLabel(token)) } as const
}

/** Says how to begin a dictation with these keys. One that serves for both is named once. */
export function BothGestures({ hotkeys }: { hotkeys: UserHotkeys }) {
  const holdKey = <KeyCap>{holdKeyOf(hotkeys)}</KeyCap>
  const { gesture, key } = handsFreeOf(hotkeys)
  if (isUnifiedTrigger(hotkeys)) {
    return (
      <>
        Hold or {gesture} {holdKey}
      </>
    )
  }
  return (
    <>
      Hold {holdKey} or {gesture} <KeyCap>{key}</KeyCap>
    </>
  )
}

/** Says how to begin a dictation, with the user's own keys. */
export const RecordingHint = () => <BothGestures hotkeys={useRecordingShortcut().hotkeys} />
