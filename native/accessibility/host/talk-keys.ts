// The keys that the user talks with: programs make nothing of them, or must not be thought to have.

import Gdk from 'gi://Gdk?version=3.0'
import GLib from 'gi://GLib'
import { parseAccelerator } from '../../../shared/hotkeys/accelerator'
import { createTokenOf } from '../../../shared/hotkeys/codes'
import { fnKeycodeOf } from '../../../shared/hotkeys/fn-key'
import { DEFAULT_HOTKEYS, getToggleTapToken, type UserHotkeys } from '../../../shared/hotkeys/vocabulary'

const { SHIFT_MASK, CONTROL_MASK, MOD1_MASK, MOD4_MASK } = Gdk.ModifierType
const MODIFIERS = SHIFT_MASK | CONTROL_MASK | MOD1_MASK | MOD4_MASK

export interface TalkKeys {
  set(hotkeys: UserHotkeys): void
  /** Whether this press was for talking. */
  include(code: number, modifiers: number): boolean
}

export function createTalkKeys(): TalkKeys {
  const tokenOf = createTokenOf(fnKeycodeOf(GLib.getenv('WEMBRIX_FN_KEYCODE')))
  let { primaryHotKey, pushToTalkHotKey } = DEFAULT_HOTKEYS

  function isCombination(code: number, modifiers: number): boolean {
    const wanted = parseAccelerator(primaryHotKey)
    if (!wanted || (modifiers & MODIFIERS) !== wanted.modifiers) return false
    const [, keys] = Gdk.Keymap.get_default().get_entries_for_keyval(Gdk.keyval_from_name(wanted.key))
    return !!keys?.some((key: { keycode: number }) => key.keycode === code)
  }

  return {
    set(hotkeys) {
      primaryHotKey = hotkeys.primaryHotKey
      pushToTalkHotKey = hotkeys.pushToTalkHotKey
    },
    include(code, modifiers) {
      const token = tokenOf(code)
      if (token === null) return isCombination(code, modifiers)
      return token === pushToTalkHotKey || token === getToggleTapToken(primaryHotKey)
    },
  }
}
