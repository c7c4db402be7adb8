import type { UserHotkeys } from '../../../../shared/hotkeys/vocabulary'
import { StepHeading } from '../frame/step-heading'
import type { ShortcutsPhase } from '../places'
import { DrawnKey } from './drawn-key'
import { displayHotkey } from './keyboard'
import { ShortcutsKeyboardPanel } from './keyboard-panel'

interface ShortcutsStepProps {
  phase: ShortcutsPhase
  hotkeys: UserHotkeys
  isTested: boolean
  isKeyDown: boolean
}

const titles = { primary: 'Hold to dictate', secondary: 'Double-tap to dictate' }

export function ShortcutsStep({ phase, hotkeys, isTested, isKeyDown }: ShortcutsStepProps) {
  const text = phase === 'primary' ? 'fn' : displayHotkey(hotkeys.primaryHotKey).toLowerCase()
  const [word = ''] = text.split(' ')
  const isShift = word === 'shift'
  return (
    <>
      <StepHeading>{titles[phase]}</StepHeading>
      <div className="flex items-center gap-4 text-lead">
        <span className="font-medium text-ink-strong">Your shortcut:</span>
        <DrawnKey
          label={word}
          look={isKeyDown ? 'pressed' : isTested ? 'confirmed' : 'idle'}
          place={isShift ? 'bottom-left' : 'top-right'}
          standIn={word === 'fn' ? window.WEMBRIX_FN_KEY : undefined}
          className={`h-12 text-body ${isShift ? 'w-28' : word === 'fn' ? 'min-w-20' : 'min-w-12'}`}
        />
        <span role="status" className={isTested ? 'font-medium text-accent-strong' : 'text-ink-soft'}>
          {isTested ? '✓ Confirmed' : 'Change it later in Settings → Shortcuts'}
        </span>
      </div>
      <ShortcutsKeyboardPanel
        phase={phase}
        hotkey={phase === 'primary' ? 'fn' : hotkeys.primaryHotKey}
        isTested={isTested}
        isKeyDown={isKeyDown}
      />
    </>
  )
}
