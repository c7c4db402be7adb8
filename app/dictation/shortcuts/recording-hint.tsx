import { KeyCap } from '../../components/ui/key-cap'
import { printedKey, useRecordingShortcut } from '../recording-shortcut'

/** Says how to begin a dictation, with the user's own key. */
export const RecordingHint = () => (
  <>
    Hold or double-tap <KeyCap>{printedKey(useRecordingShortcut().label)}</KeyCap>
  </>
)
