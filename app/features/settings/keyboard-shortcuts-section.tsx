/*
 * Shows the shortcuts for holding and for hands-free dictation, with a switch that makes one key
 * serve both. A single hook supplies the pair and the way to save it, and its whole result is
 * handed to both rows and to the notice about a failed save, so they all work on the same pair.
 * Descriptions and key caps are derived from the stored shortcut strings during rendering.
 */
import { type ReactNode, useRef } from 'react'
import {
  formatHotkey,
  getTapTokenShortLabel,
  getToggleMode,
  getToggleTapToken,
} from '../../../shared/hotkeys/vocabulary'
import { SettingsCard, SettingsRow } from '../../components/settings-row'
import { KeyCap } from '../../components/ui/key-cap'
import { Switch } from '../../components/ui/switch'
import { isAppleKeyboard, printedKey } from '../../dictation/recording-shortcut'
import { ChangeShortcut, ShortcutNotSaved } from '../../dictation/shortcuts/change-shortcut'
import type { ShortcutTarget } from '../../dictation/shortcuts/choice'
import { describeShortcut } from '../../dictation/shortcuts/describe-shortcut'
import { withOneKey, withTwoKeys } from '../../dictation/shortcuts/pair'
import { type HotkeyPair, useHotkeyPair } from '../../dictation/shortcuts/use-hotkey-pair'
import { SectionPicture } from './section-picture'

export function KeyboardShortcutsSection() {
  const hotkeys = useHotkeyPair('settings')
  const { pair, isOneKey, isSaving, save } = hotkeys
  /** The hands-free shortcut as it was before one key served for both. */
  const separate = useRef<string | null>(null)

  function switchOneKey(wanted: boolean): void {
    // The remembered shortcut is null if one key already served for both when the section was
    // mounted, and withTwoKeys is then given null.
    if (!wanted) return void save(withTwoKeys(pair, separate.current))
    // Taken from the pair as it stands before withOneKey changes it; nothing else in this section
    // holds the old shortcut afterwards. A ref is enough, since nothing on screen depends on it,
    // and it lasts only as long as the section is mounted.
    separate.current = pair.primaryHotKey
    void save(withOneKey(pair))
  }

  return (
    <>
      <SettingsCard>
        <SettingsRow
          title="Use one key for both"
          titleId="one-key"
          hint="Recommended: one shortcut to remember."
        >
          <Switch labelledBy="one-key" checked={isOneKey} loading={isSaving} onChange={switchOneKey} />
        </SettingsRow>
      </SettingsCard>
      <SettingsCard>
        <TalkShortcutRow
          target="hold"
          label="Hold to dictate"
          description={describeShortcut('hold', pair.pushToTalkHotKey)}
          keycap={getTapTokenShortLabel(pair.pushToTalkHotKey)}
          hotkeys={hotkeys}
        />
        <TalkShortcutRow
          target="toggle"
          label="Hands-free dictation"
          {...describeToggle(pair.primaryHotKey)}
          hotkeys={hotkeys}
        />
      </SettingsCard>
      <ShortcutNotSaved {...hotkeys} />
      <SectionPicture name="Hands_free_double_tap" />
    </>
  )
}

/**
 * A hands-free shortcut that yields a tap token gets the shared description for its mode and the
 * short label of that token. Any other is formatted as a chord to suit the keyboard, and the same
 * text then serves the sentence and the key cap.
 */
function describeToggle(hotkey: string): { description: ReactNode; keycap: string } {
  const token = getToggleTapToken(hotkey)
  if (token) {
    return {
      description: describeShortcut(getToggleMode(hotkey), token),
      keycap: getTapTokenShortLabel(token),
    }
  }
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

/**
 * The description may carry markup, as the bold chord does, while the key cap has to be a plain
 * string because it goes through printedKey.
 */
interface TalkShortcutRowProps {
  target: ShortcutTarget
  label: string
  description: ReactNode
  keycap: string
  hotkeys: HotkeyPair
}

/**
 * Both rows spread the same hotkeys into ChangeShortcut, so only the target tells it which of the
 * two shortcuts is meant.
 */
const TalkShortcutRow = ({ target, label, description, keycap, hotkeys }: TalkShortcutRowProps) => (
  <SettingsRow title={label} hint={description}>
    <div className="flex flex-wrap items-center gap-x-4 gap-y-2">
      <KeyCap size="medium">{printedKey(keycap)}</KeyCap>
      <ChangeShortcut target={target} name={label} surface="settings" {...hotkeys} />
    </div>
  </SettingsRow>
)
