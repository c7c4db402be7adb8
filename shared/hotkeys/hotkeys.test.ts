/*
 * Checks how loosely written hotkeys are cleaned up, recognised and shown, and how an account's
 * shortcut settings and a device's hotkeys turn into each other. The first group feeds text to the
 * vocabulary's functions; the second builds settings by overriding single members of the default
 * shortcuts. The cases share no changing state, so their order doesn't matter.
 */
import { describe, expect, it } from 'vitest'
import {
  DEFAULT_DICTATION_SHORTCUT,
  DEFAULT_SHORTCUT_SETTINGS,
  DEFAULT_TALK_SHORTCUT,
  parseShortcutConfig,
  parseShortcutSettings,
  type ShortcutSettings,
  shortcutSettingsToUserHotkeys,
  userHotkeysToShortcutSettings,
} from './account'
import {
  formatHotkey,
  getTapTokenName,
  getTapTokenShortLabel,
  isModifierChordHotkey,
  isPrimaryNativeHotkey,
  normalizePrimaryHotkey,
  normalizePushToTalkHotkey,
} from './vocabulary'

describe('stored hotkeys', () => {
  // Blank text and DoubleControl give way to the default. Double+F20 is kept as it stands but
  // isn't native, since F20 is no tap token.
  it.each([
    ['  ', 'Double+Fn', true],
    ['DoubleControl', 'Double+Fn', true],
    ['DoubleShift', 'DoubleShift', true],
    [' Command+Shift ', 'Command+Shift', true],
    ['Double+F20', 'Double+F20', false],
  ])('cleans up %j to %j', (text, cleaned, native) => {
    expect(normalizePrimaryHotkey(text)).toBe(cleaned)
    expect(isPrimaryNativeHotkey(normalizePrimaryHotkey(text))).toBe(native)
  })

  // The lookup minds upper and lower case, so even rightcommand counts as no key.
  it('falls back to Fn for a talk key that is none', () => {
    expect(['F19', 'F20', '', 'rightcommand'].map(normalizePushToTalkHotkey)).toEqual([
      'F19',
      'Fn',
      'Fn',
      'Fn',
    ])
  })

  // Cmd and Command both reduce to command, which leaves one modifier where two are needed. The A
  // rules out the second, as every word must be a modifier.
  it('knows a chord by its different modifiers', () => {
    expect(['Cmd+Command', 'Command+Shift+A', 'ctrl+alt'].map(isModifierChordHotkey)).toEqual([
      false,
      false,
      true,
    ])
  })

  // RightCommand lacks Single+ or Double+, so it isn't read as a tap and passes through as an
  // ordinary word.
  it.each([
    ['Double+Fn', true, 'Fn ×2'],
    ['Single+F13', true, 'F13'],
    ['DoubleCommand', true, 'Cmd ×2'],
    ['CommandOrControl+Shift+Space', true, '⌘+⇧+Space'],
    ['CommandOrControl+Shift+Space', false, 'Ctrl+Shift+Space'],
    ['alt+f5', true, '⌥+F5'],
    ['RightCommand', true, 'RightCommand'],
  ])('shows %j as %j', (hotkey, isMac, shown) => {
    expect(formatHotkey(hotkey, isMac, 'compact')).toBe(shown)
  })

  it('names single keys', () => {
    expect([getTapTokenName('LeftShift'), getTapTokenName('F13'), getTapTokenShortLabel('A+B')]).toEqual([
      'Left Shift',
      'F13',
      'Fn',
    ])
  })
})

describe('hotkeys of the account', () => {
  const settings = (talk: object, dictation: object, useOneKeyForBoth = false) =>
    ({
      useOneKeyForBoth,
      talkShortcut: { ...DEFAULT_TALK_SHORTCUT, ...talk },
      dictationShortcut: { ...DEFAULT_DICTATION_SHORTCUT, ...dictation },
    }) as ShortcutSettings

  // Dictation can't be held: that trigger becomes a double tap. With one key for both, dictation
  // takes over the talk key.
  it.each([
    [DEFAULT_SHORTCUT_SETTINGS, 'Double+Fn', 'Fn'],
    [settings({ key: 'Command' }, { key: 'Option', trigger: 'single' }), 'Single+LeftOption', 'RightCommand'],
    [settings({ key: 'Control', side: 'right' }, {}, true), 'Double+RightControl', 'RightControl'],
    [settings({}, { key: 'Shift', trigger: 'hold' }), 'Double+LeftShift', 'Fn'],
  ])('become hotkeys of the device', (account, primaryHotKey, pushToTalkHotKey) => {
    expect(shortcutSettingsToUserHotkeys(account)).toEqual({ primaryHotKey, pushToTalkHotKey })
  })

  // A hotkey that the settings can't express, such as F13 or an accelerator, falls back to the
  // default for its own half only.
  it.each([
    ['Double+F13', 'F13', DEFAULT_SHORTCUT_SETTINGS],
    ['CommandOrControl+Shift+Space', 'RightOption', settings({ key: 'Option', side: 'right' }, {})],
    ['DoubleShift', 'Fn', settings({}, { key: 'Shift', side: 'left' })],
  ])('are made of %s and %s', (primaryHotKey, pushToTalkHotKey, account) => {
    expect(userHotkeysToShortcutSettings({ primaryHotKey, pushToTalkHotKey })).toEqual(account)
  })

  it('reads records and their JSON text, and falls back on anything else', () => {
    const read = (raw: unknown) => parseShortcutConfig(raw, DEFAULT_TALK_SHORTCUT)
    expect(read('{"key":"Command","side":"up","trigger":"double"}')).toEqual({
      key: 'Command',
      side: null,
      trigger: 'double',
    })
    // The record with the key Cmd falls back as a whole, whereas the unknown side above only
    // becomes null.
    expect([read({ key: 'Cmd', trigger: 'hold' }), read(5), read('{')]).toEqual(
      Array(3).fill(DEFAULT_TALK_SHORTCUT),
    )
    expect(parseShortcutSettings({})).toEqual(DEFAULT_SHORTCUT_SETTINGS)
  })
})
