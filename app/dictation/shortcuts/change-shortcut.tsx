import { useState } from 'react'
import { useAnalytics } from '../../analytics/use-analytics'
import { Button } from '../../components/ui/button'
import type { ShortcutTarget } from './choice'
import { withKey } from './pair'
import { ShortcutPickerDialog } from './shortcut-picker-dialog'
import type { HotkeyPair, ShortcutSurface } from './use-hotkey-pair'

const settingKeys = { hold: 'push_to_talk_hotkey', toggle: 'primary_hotkey' }

interface ChangeShortcutProps extends HotkeyPair {
  target: ShortcutTarget
  /** What the shortcut is for, as the page calls it. */
  name: string
  surface: ShortcutSurface
}

/** A button with which another key is picked for a shortcut. It holds at once. */
export function ChangeShortcut({
  target,
  name,
  surface,
  pair,
  isOneKey,
  isSaving,
  save,
}: ChangeShortcutProps) {
  const { capture } = useAnalytics()
  const [isPicking, setPicking] = useState(false)
  const setting = { setting_key: settingKeys[target], surface }
  return (
    <>
      <Button
        look="secondary"
        className="aria-disabled:opacity-45"
        aria-label={`Change shortcut: ${name}`}
        // The button is not disabled outright, for then the dialog could not give it the keyboard back.
        aria-disabled={isSaving}
        onClick={() => {
          if (isSaving) return
          capture('shortcut_capture_started', setting)
          setPicking(true)
        }}
      >
        Change shortcut
      </Button>
      <ShortcutPickerDialog
        target={isPicking ? target : null}
        hotkeys={pair}
        holdConstrained={target === 'toggle' && isOneKey}
        onClose={() => setPicking(false)}
        onSave={(token, mode) => {
          capture('shortcut_captured', { ...setting, value: token })
          setPicking(false)
          void save(withKey(pair, target, token, mode))
        }}
      />
    </>
  )
}

/** Says that the last change has not been saved, and offers to try again. */
export const ShortcutNotSaved = ({ error, pair, save }: HotkeyPair) =>
  error && (
    <p role="alert" className="flex items-center justify-end gap-3 text-right text-caption text-danger">
      {error}
      <Button look="secondary" size="small" onClick={() => void save(pair)}>
        Try again
      </Button>
    </p>
  )
