// What each change of the shortcut settings makes of the two hotkeys.

import {
  buildToggleHotkey,
  DEFAULT_HOTKEYS,
  getToggleTapToken,
  isUnifiedTrigger,
  retargetToggleHotkey,
  type UserHotkeys,
} from '../../../shared/hotkeys/vocabulary'
import type { ShortcutTarget } from './choice'

const DEFAULT_SEPARATE_TOGGLE = 'Double+LeftShift'

/** Makes one key serve for both: the hands-free shortcut moves to the key that is held. */
export const withOneKey = (pair: UserHotkeys): UserHotkeys => ({
  ...pair,
  primaryHotKey: retargetToggleHotkey(pair.primaryHotKey, pair.pushToTalkHotKey),
})

/** Gives the hands-free shortcut a key of its own: the one from before, or the first usual one that is free. */
export function withTwoKeys(pair: UserHotkeys, remembered: string | null): UserHotkeys {
  const candidates = [remembered, DEFAULT_SEPARATE_TOGGLE, DEFAULT_HOTKEYS.primaryHotKey]
  const primaryHotKey = candidates.find(
    (hotkey) => hotkey && getToggleTapToken(hotkey) !== pair.pushToTalkHotKey,
  )
  return { ...pair, primaryHotKey: primaryHotKey! }
}

export function withKey(
  pair: UserHotkeys,
  target: ShortcutTarget,
  token: string,
  mode: 'single' | 'double',
): UserHotkeys {
  const isOneKey = isUnifiedTrigger(pair)
  if (target === 'hold') {
    const changed = { ...pair, pushToTalkHotKey: token }
    return isOneKey ? withOneKey(changed) : changed
  }
  return {
    primaryHotKey: buildToggleHotkey(mode, token),
    pushToTalkHotKey: isOneKey ? token : pair.pushToTalkHotKey,
  }
}

/** The hotkeys that differ from the saved ones. */
export function differing(pair: UserHotkeys, saved: UserHotkeys): Partial<UserHotkeys> {
  return Object.fromEntries(
    Object.entries(pair).filter(([field, value]) => value !== saved[field as keyof UserHotkeys]),
  )
}
