/*
 * Checks the keys on offer against the hotkey vocabulary and the account's format. The list of
 * tokens is built from `KEYS` itself and feeds both the round trip through `fromToken` and the
 * pairs sent through the account's settings, so a key added there is tested as well.
 */
import { expect, it } from 'vitest'
import { shortcutSettingsToUserHotkeys, userHotkeysToShortcutSettings } from '../../../shared/hotkeys/account'
import { buildToggleHotkey } from '../../../shared/hotkeys/vocabulary'
import { fromToken, KEYS, resolveSide, sidesOf, toToken } from './choice'

/**
 * Fn has no sides and would drop out of the list, so it is added by hand: 1 for Fn, 2 each for
 * Command, Option and Shift, 1 for Control.
 */
const tokens = KEYS.flatMap(({ id }) => (id === 'Fn' ? ['Fn'] : sidesOf(id).map((side) => toToken(id, side))))

it('offers eight keys, and finds each of them again', () => {
  expect(tokens).toHaveLength(8)
  for (const token of tokens) {
    const { key, side } = fromToken(token)
    expect(toToken(key, side)).toBe(token)
  }
  // "LeftFn2" does split into a side and a name, but no key is called "Fn2". "Double+LeftShift"
  // fails because the side must come first.
  for (const other of ['F13', '', 'Left', 'LeftFn2', 'Double+LeftShift']) {
    expect(fromToken(other)).toEqual({ key: 'Fn', side: 'Right' })
  }
})

// Control is offered on the left alone, so a preference for the right gives way.
it.each([
  ['Shift', 'Right', 'Right'],
  ['Control', 'Right', 'Left'],
  ['Fn', 'Right', 'Right'],
] as const)('takes %s on its %s side from the %s', (key, preferred, side) => {
  expect(resolveSide('hold', key, preferred, false)).toBe(side)
  expect(resolveSide('toggle', key, preferred, true)).toBe(side)
})

it('makes no pair that the account would change', () => {
  for (const pushToTalkHotKey of tokens)
    for (const tap of tokens)
      for (const mode of ['single', 'double'] as const) {
        const pair = { primaryHotKey: buildToggleHotkey(mode, tap), pushToTalkHotKey }
        expect(shortcutSettingsToUserHotkeys(userHotkeysToShortcutSettings(pair))).toEqual(pair)
      }
})
