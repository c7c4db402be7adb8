/*
 * Lets somebody pick a key, its side and, for the hands-free shortcut, one tap or two, and hands
 * the result to the caller as a token and a mode. The dialog works on a draft, filled from the
 * current hotkeys or, on reset, from the defaults; the caller learns nothing of it before Save.
 * The rules in ./choice correct the side when the key changes, and decide which sides can be
 * picked and whether Save is enabled.
 */
import { RadioGroup } from 'radix-ui'
import { type ReactNode, useState } from 'react'
import {
  DEFAULT_HOTKEYS,
  getToggleMode,
  getToggleTapToken,
  type UserHotkeys,
} from '../../../shared/hotkeys/vocabulary'
import { Button } from '../../components/ui/button'
import { Dialog } from '../../components/ui/dialog'
import { KeyCap } from '../../components/ui/key-cap'
import { isAppleKeyboard, printedKey } from '../recording-shortcut'
import {
  fromToken,
  isSupported,
  KEYS,
  type KeyId,
  type KeySide,
  resolveSide,
  type ShortcutTarget,
  sidesOf,
  toToken,
} from './choice'
import { describeShortcut, nameOfKey, type ShortcutAction } from './describe-shortcut'
import { Segmented } from './segmented'

/**
 * Apart from 'hold', the ids are also the modes that onSave takes, so an action can be passed on
 * as it is.
 */
const ACTIONS = [
  { id: 'hold', label: 'Hold' },
  { id: 'single', label: 'Single tap' },
  { id: 'double', label: 'Double tap' },
] as const satisfies { id: ShortcutAction; label: string }[]

interface ShortcutPickerDialogProps {
  /** The shortcut to choose; none while the dialog is closed. */
  target: ShortcutTarget | null
  hotkeys: UserHotkeys
  /** Whether the key that is chosen for tapping will be held, too. */
  holdConstrained?: boolean
  onClose(): void
  /** Called with the key, and with whether the hands-free shortcut taps it once or twice. */
  onSave(token: string, mode: 'single' | 'double'): void
}

/** The dialog begins anew with the shortcut as it stands, each time that it is opened. */
export function ShortcutPickerDialog({ target, ...props }: ShortcutPickerDialogProps) {
  // Without a target nothing is mounted, so closing throws the draft away. The key remounts Picker
  // when the target changes while it is open; otherwise the draft of one shortcut would be carried
  // over to the other.
  return target && <Picker key={target} target={target} {...props} />
}

interface Choice {
  action: ShortcutAction
  key: KeyId
  side: KeySide
}

/**
 * Turns hotkeys into a draft. For the hands-free target, 'Single+RightOption' gives the token
 * 'RightOption' and the action 'single'. A combination such as 'Alt+Shift' has no tap token, so
 * the dialog starts from Fn. The side goes through resolveSide, as it does when another key is
 * picked.
 */
function choiceOf(target: ShortcutTarget, hotkeys: UserHotkeys, alsoHeld: boolean): Choice {
  const isHold = target === 'hold'
  const token = isHold ? hotkeys.pushToTalkHotKey : (getToggleTapToken(hotkeys.primaryHotKey) ?? 'Fn')
  const { key, side } = fromToken(token)
  return {
    action: isHold ? 'hold' : getToggleMode(hotkeys.primaryHotKey),
    key,
    side: resolveSide(target, key, side, alsoHeld),
  }
}

/**
 * The assertion relies on KEYS having an entry for each key that is asked for; a KeyId without one
 * would throw here.
 */
const glyphOf = (key: KeyId): string => KEYS.find(({ id }) => id === key)!.glyph

/**
 * Fn is answered before sidesOf is asked. What passes both checks has no more than one side, and
 * the hint then names the key in the way of the keyboard in use.
 */
function sideHint(key: KeyId): string {
  if (key === 'Fn') return 'Fn has no left or right key.'
  if (sidesOf(key).length > 1) return 'Pick which side of the keyboard to use.'
  return isAppleKeyboard()
    ? `Mac keyboards only have a left ${key.toLowerCase()} key.`
    : `Many keyboards only have a left ${printedKey(glyphOf(key))} key.`
}

function Picker(props: ShortcutPickerDialogProps & { target: ShortcutTarget }) {
  const { target, hotkeys, holdConstrained = false, onClose, onSave } = props
  // The initializer runs once per mount, so hotkeys that change while the dialog is open don't
  // overwrite the draft.
  const [choice, setChoice] = useState(() => choiceOf(target, hotkeys, holdConstrained))
  const { action, key, side } = choice
  const token = toToken(key, side)
  // Merges into the choice of this render. A new key and the side that goes with it must therefore
  // come in one call, as a second call in the same handler would undo the first.
  const change = (part: Partial<Choice>) => setChoice({ ...choice, ...part })

  // An action is disabled when exactly one of it and the target is 'hold': a hold target leaves
  // only Hold, the other only the two taps. For Fn the side control gets null, so neither side is
  // marked although the draft still has one. Saving a hold key passes on the mode that the
  // hands-free shortcut already has, since onSave takes one in either case.
  return (
    <Dialog
      title="Choose a shortcut"
      description="Pick the key you want to use. It works anywhere you can type."
      closeButton={false}
      focusSelf
      onClose={onClose}
      className="h-fit w-[620px] overflow-y-auto p-6"
    >
      <Button
        look="ghost"
        size="small"
        className="absolute top-5 right-5"
        onClick={() => setChoice(choiceOf(target, DEFAULT_HOTKEYS, holdConstrained))}
      >
        Reset to default
      </Button>
      <div className="mt-5 grid grid-cols-[repeat(auto-fit,minmax(16rem,1fr))] gap-3">
        <Box title="Action">
          <Segmented
            label="Action"
            options={ACTIONS.map((each) => ({
              ...each,
              disabled: (each.id === 'hold') !== (target === 'hold'),
            }))}
            value={action}
            onChange={(next) => change({ action: next })}
          />
        </Box>
        <Box title="Side" hint={sideHint(key)}>
          <Segmented
            label="Side"
            options={(['Left', 'Right'] as const).map((id) => ({
              id,
              label: id,
              disabled: key === 'Fn' || !isSupported(target, key, id, holdConstrained),
            }))}
            value={key === 'Fn' ? null : side}
            onChange={(next) => change({ side: next })}
          />
        </Box>
      </div>
      <RadioGroup.Root
        aria-label="Key"
        value={key}
        onValueChange={(next) =>
          change({ key: next as KeyId, side: resolveSide(target, next as KeyId, side, holdConstrained) })
        }
        orientation="horizontal"
        className="mt-3 flex gap-2"
      >
        {KEYS.map(({ id, glyph, caption }) => (
          <RadioGroup.Item
            key={id}
            value={id}
            className="flex flex-auto flex-col items-center gap-2.5 rounded-card border border-line bg-card px-3 py-4 transition-colors hover:border-ink-faint data-[state=checked]:border-accent-strong data-[state=checked]:bg-accent-soft/25"
          >
            <KeyCap size="medium">{printedKey(glyph)}</KeyCap>
            {/* Only on an Apple keyboard the key shows a sign that needs a name below it. */}
            {isAppleKeyboard() && <span className="text-caption text-ink-soft">{caption}</span>}
          </RadioGroup.Item>
        ))}
      </RadioGroup.Root>
      <div className="mt-3 flex items-center gap-4 rounded-card bg-paper px-4 py-3.5">
        <p className="min-w-0 flex-1" role="status">
          <span className="block font-semibold text-ink-strong">
            {ACTIONS.find(({ id }) => id === action)!.label} · {nameOfKey(token)}
          </span>
          <span className="mt-0.5 block text-caption text-ink-soft">{describeShortcut(action, token)}</span>
        </p>
        <Button
          disabled={!isSupported(target, key, side, holdConstrained)}
          onClick={() => onSave(token, action === 'hold' ? getToggleMode(hotkeys.primaryHotKey) : action)}
        >
          Save Shortcut
        </Button>
      </div>
    </Dialog>
  )
}

const Box = ({ title, hint, children }: { title: string; hint?: string; children: ReactNode }) => (
  <div className="rounded-card border border-line p-3">
    <p className="mb-2 font-medium text-ink-strong">{title}</p>
    {children}
    {hint && <p className="mt-2 text-caption text-ink-soft">{hint}</p>}
  </div>
)
