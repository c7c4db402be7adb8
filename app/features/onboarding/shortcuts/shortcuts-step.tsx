/*
 * Shows one shortcut to try out: a small key with a way to change it, and the keyboard panel that
 * reacts to the press. The phase decides whether this is the hold key or the hands-free one, and
 * gesture, key name, token and panel hotkey all follow from that choice. The test results come in
 * as props, so nothing is remembered here.
 */
import { getToggleTapToken } from '../../../../shared/hotkeys/vocabulary'
import { ChangeShortcut, ShortcutNotSaved } from '../../../dictation/shortcuts/change-shortcut'
import { handsFreeOf, holdKeyOf } from '../../../dictation/shortcuts/recording-hint'
import type { HotkeyPair } from '../../../dictation/shortcuts/use-hotkey-pair'
import { StepHeading } from '../frame/step-heading'
import type { ShortcutsPhase } from '../places'
import { DrawnKey } from './drawn-key'
import { ShortcutsKeyboardPanel } from './keyboard-panel'

interface ShortcutsStepProps {
  phase: ShortcutsPhase
  hotkeys: HotkeyPair
  isTested: boolean
  isKeyDown: boolean
}

/**
 * Indexed by gesture, so a new gesture needs its verb here.
 */
const verbs = { hold: 'Hold', tap: 'Tap', 'double-tap': 'Double-tap' }

export function ShortcutsStep({ phase, hotkeys, isTested, isKeyDown }: ShortcutsStepProps) {
  const { pair } = hotkeys
  // The 'primary' phase shows `pushToTalkHotKey`, while `primaryHotKey` belongs to the other
  // phase. The names cross, so take care when matching them.
  const isHold = phase === 'primary'
  // `as const` keeps 'hold' a literal, without which `gesture` could not index `verbs`.
  const { gesture, key } = isHold ? ({ gesture: 'hold', key: holdKeyOf(pair) } as const) : handsFreeOf(pair)
  // The token is the raw name from the hotkey and serves only to choose the look of the small key;
  // `key` is the name that people read.
  const token = isHold ? pair.pushToTalkHotKey : getToggleTapToken(pair.primaryHotKey)
  const isFn = token === 'Fn'
  // Matching the end covers either side: 'RightShift' gets the wide key just as 'LeftShift' does.
  // The token can be missing, hence the `?.`.
  const isShift = token?.endsWith('Shift')
  const title = `${verbs[gesture]} to dictate`
  return (
    <>
      <StepHeading>{title}</StepHeading>
      <div className="flex flex-wrap items-center gap-4 text-lead">
        <span className="font-medium text-ink-strong">Your shortcut:</span>
        <DrawnKey
          label={isFn ? 'fn' : key}
          look={isKeyDown ? 'pressed' : isTested ? 'confirmed' : 'idle'}
          place={isFn ? 'top-right' : 'bottom-left'}
          standIn={isFn ? window.WEMBRIX_FN_KEY : undefined}
          className={`h-12 text-body ${isShift ? 'w-28' : isFn ? 'min-w-20' : 'min-w-12'}`}
        />
        <ChangeShortcut target={isHold ? 'hold' : 'toggle'} name={title} surface="onboarding" {...hotkeys} />
        <span role="status" className={isTested ? 'font-medium text-accent-strong' : 'text-ink-soft'}>
          {isTested ? '✓ Confirmed' : 'Change it later in Settings → Shortcuts'}
        </span>
      </div>
      <ShortcutNotSaved {...hotkeys} />
      <ShortcutsKeyboardPanel
        hotkey={isHold ? pair.pushToTalkHotKey : pair.primaryHotKey}
        isTested={isTested}
        isKeyDown={isKeyDown}
      >
        {gesture === 'hold' ? 'Press and hold' : `${verbs[gesture]} the`}{' '}
        <strong className="text-ink-strong">{key}</strong>
        {gesture === 'hold' ? '' : ' key'} and watch it light up
      </ShortcutsKeyboardPanel>
    </>
  )
}
