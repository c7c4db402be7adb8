/*
 * Shows the shortcuts for holding and for hands-free dictation, and lets people change them or use
 * one key for both. The hook holds the saved pair and the state of saving. The switch and the
 * picker dialog don't alter that pair: they derive a new one with the helpers from './pair' and
 * hand it to save. Which shortcut is being picked is local state, and null means that none is.
 */
import { type ReactNode, useRef, useState } from 'react'
import {
  formatHotkey,
  getTapTokenShortLabel,
  getToggleMode,
  getToggleTapToken,
  isUnifiedTrigger,
} from '../../../../shared/hotkeys/vocabulary'
import { useAnalytics } from '../../../analytics/use-analytics'
import { SettingsCard, SettingsRow } from '../../../components/settings-row'
import { Button } from '../../../components/ui/button'
import { KeyCap } from '../../../components/ui/key-cap'
import { Switch } from '../../../components/ui/switch'
import { isAppleKeyboard, printedKey } from '../../../dictation/recording-shortcut'
import type { ShortcutTarget } from '../../../dictation/shortcuts/choice'
import { describeShortcut } from '../../../dictation/shortcuts/describe-shortcut'
import { ShortcutPickerDialog } from '../../../dictation/shortcuts/shortcut-picker-dialog'
import { SectionPicture } from '../section-picture'
import { withKey, withOneKey, withTwoKeys } from './pair'
import { useHotkeyPair } from './use-hotkey-pair'

/**
 * The names under which analytics know the two shortcuts. The toggle shortcut is the pair's
 * primary key.
 */
const settingKeys = { hold: 'push_to_talk_hotkey', toggle: 'primary_hotkey' }

export function KeyboardShortcutsSection() {
  const { pair, isSaving, error, save } = useHotkeyPair()
  const { capture } = useAnalytics()
  const [picking, setPicking] = useState<ShortcutTarget | null>(null)
  /** The hands-free shortcut as it was before one key served for both. */
  const separate = useRef<string | null>(null)
  // Derived from the pair and not kept as state, so the switch can't disagree with the shortcuts
  // listed below it.
  const isOneKey = isUnifiedTrigger(pair)

  // Switching on first remembers the hands-free shortcut, since the new pair no longer has it, and
  // switching off passes it back. If the section was opened with one key already in use, nothing
  // has been remembered and null is passed. The memory lasts only as long as this section is on
  // screen.
  function switchOneKey(wanted: boolean): void {
    if (!wanted) return void save(withTwoKeys(pair, separate.current))
    separate.current = pair.primaryHotKey
    void save(withOneKey(pair))
  }

  // Records the start here and the end in the dialog's onSave, so a picker that is closed without
  // a choice leaves a start alone.
  function pick(target: ShortcutTarget): void {
    capture('shortcut_capture_started', { setting_key: settingKeys[target], surface: 'settings' })
    setPicking(target)
  }

  return (
    <>
      <SettingsCard>
        <SettingsRow
          title="Use one key for both"
          titleId="one-key"
          hint="Recommended one shortcut to remember."
        >
          <Switch labelledBy="one-key" checked={isOneKey} loading={isSaving} onChange={switchOneKey} />
        </SettingsRow>
      </SettingsCard>
      <SettingsCard>
        <TalkShortcutRow
          label="Hold to dictate"
          description={describeShortcut('hold', pair.pushToTalkHotKey)}
          keycap={getTapTokenShortLabel(pair.pushToTalkHotKey)}
          onChange={() => pick('hold')}
          disabled={isSaving}
        />
        <TalkShortcutRow
          label="Hands-free dictation"
          {...describeToggle(pair.primaryHotKey)}
          onChange={() => pick('toggle')}
          disabled={isSaving}
        />
      </SettingsCard>
      {error && (
        <p role="alert" className="flex items-center justify-end gap-3 text-right text-caption text-danger">
          {error}
          <Button look="secondary" size="small" onClick={() => void save(pair)}>
            Try again
          </Button>
        </p>
      )}
      <SectionPicture name="Hands_free_double_tap" />
      <ShortcutPickerDialog
        target={picking}
        hotkeys={pair}
        holdConstrained={picking === 'toggle' && isOneKey}
        onClose={() => setPicking(null)}
        onSave={(token, mode) => {
          // Besides guarding against a save without a target, this narrows the type for the
          // lookups below.
          if (!picking) return
          capture('shortcut_captured', {
            setting_key: settingKeys[picking],
            value: token,
            surface: 'settings',
          })
          setPicking(null)
          // Closing the dialog one line earlier does no harm: picking is a constant of this
          // drawing and still holds the target.
          void save(withKey(pair, picking, token, mode))
        }}
      />
    </>
  )
}

/**
 * Gives the text and the key cap together, because both depend on whether the hotkey is a tap of
 * one key or a chord.
 */
function describeToggle(hotkey: string): { description: ReactNode; keycap: string } {
  // A tap token brings its own mode, which decides the wording. Without one, the hotkey is treated
  // as a chord that is held to start and held again to stop.
  const token = getToggleTapToken(hotkey)
  if (token) {
    return {
      description: describeShortcut(getToggleMode(hotkey), token),
      keycap: getTapTokenShortLabel(token),
    }
  }
  // The chord is written for the keyboard in use, and the same text serves the sentence and the
  // key cap.
  const chord = formatHotkey(hotkey, isAppleKeyboard())
  return {
    description: (
      <>
        <strong>Hold {chord}</strong> to start. Hold again to stop.
      </>
    ),
    keycap: chord,
  }
}

interface TalkShortcutRowProps {
  label: string
  description: ReactNode
  keycap: string
  onChange(): void
  disabled: boolean
}

/**
 * While a save runs the button keeps the focus but its click does nothing, so the check in onClick
 * is what really blocks it.
 */
const TalkShortcutRow = ({ label, description, keycap, onChange, disabled }: TalkShortcutRowProps) => (
  <SettingsRow title={label} hint={description}>
    <div className="flex flex-wrap items-center gap-x-4 gap-y-2">
      <KeyCap size="medium">{printedKey(keycap)}</KeyCap>
      <Button
        look="secondary"
        className="aria-disabled:opacity-45"
        aria-label={`Change shortcut: ${label}`}
        // The button is not disabled outright, for then the dialog could not give it the keyboard back.
        aria-disabled={disabled}
        onClick={() => disabled || onChange()}
      >
        Change shortcut
      </Button>
    </div>
  </SettingsRow>
)
