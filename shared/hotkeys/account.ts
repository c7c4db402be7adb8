// The account keeps the two hotkeys in a form of its own; this is the way there and back. Function keys have
// no place in the account's form and come back as Fn.

import { asRecord } from '../backend/read'
import { parseJson } from '../json'
import {
  buildToggleHotkey,
  getToggleMode,
  getToggleTapToken,
  isTapToken,
  isUnifiedTrigger,
  type UserHotkeys,
} from './vocabulary'

const SHORTCUT_KEYS = ['Fn', 'Command', 'Option', 'Control', 'Shift'] as const
type ShortcutKey = (typeof SHORTCUT_KEYS)[number]
type ShortcutSide = 'left' | 'right'
type ShortcutTrigger = 'hold' | 'single' | 'double'

export interface ShortcutConfig {
  key: ShortcutKey
  side: ShortcutSide | null
  trigger: ShortcutTrigger
}

export interface ShortcutSettings {
  useOneKeyForBoth: boolean
  talkShortcut: ShortcutConfig
  dictationShortcut: ShortcutConfig
}

export const DEFAULT_TALK_SHORTCUT: ShortcutConfig = { key: 'Fn', side: null, trigger: 'hold' }
export const DEFAULT_DICTATION_SHORTCUT: ShortcutConfig = { key: 'Fn', side: null, trigger: 'double' }
export const DEFAULT_SHORTCUT_SETTINGS: ShortcutSettings = {
  useOneKeyForBoth: true,
  talkShortcut: DEFAULT_TALK_SHORTCUT,
  dictationShortcut: DEFAULT_DICTATION_SHORTCUT,
}

const SIDE_TO_PREFIX = { left: 'Left', right: 'Right' } as const

const TRIGGERS: readonly unknown[] = ['hold', 'single', 'double']

export function parseShortcutConfig(raw: unknown, fallback: ShortcutConfig): ShortcutConfig {
  const { key, side, trigger } = asRecord(typeof raw === 'string' ? parseJson(raw) : raw) ?? {}
  if (!(SHORTCUT_KEYS as readonly unknown[]).includes(key) || !TRIGGERS.includes(trigger)) return fallback
  return {
    key: key as ShortcutKey,
    side: side === 'left' || side === 'right' ? side : null,
    trigger: trigger as ShortcutTrigger,
  }
}

export function parseShortcutSettings(payload: {
  useOneKeyForBoth?: unknown
  talkShortcut?: unknown
  dictationShortcut?: unknown
}): ShortcutSettings {
  return normalizeShortcutSettings({
    useOneKeyForBoth: typeof payload.useOneKeyForBoth === 'boolean' ? payload.useOneKeyForBoth : true,
    talkShortcut: parseShortcutConfig(payload.talkShortcut, DEFAULT_TALK_SHORTCUT),
    dictationShortcut: parseShortcutConfig(payload.dictationShortcut, DEFAULT_DICTATION_SHORTCUT),
  })
}

export function normalizeShortcutSettings(settings: ShortcutSettings): ShortcutSettings {
  const { useOneKeyForBoth, talkShortcut: talk, dictationShortcut: dictation } = settings
  const sideOf = ({ key, side }: ShortcutConfig) => (key === 'Fn' ? null : side)
  const toggle = useOneKeyForBoth ? talk : dictation
  return {
    useOneKeyForBoth,
    talkShortcut: { key: talk.key, side: sideOf(talk), trigger: 'hold' },
    dictationShortcut: {
      key: toggle.key,
      side: sideOf(toggle),
      trigger: dictation.trigger === 'hold' ? 'double' : dictation.trigger,
    },
  }
}

/** A key held without a stated side is the right-hand one, a tapped key the left-hand one. */
function configToTapToken({ key, side }: ShortcutConfig, requireHold: boolean): string | null {
  if (key === 'Fn') return 'Fn'
  const firstSide = side ?? (key === 'Control' || !requireHold ? 'left' : 'right')
  const otherSide = firstSide === 'left' ? 'right' : 'left'
  const tokens = [firstSide, otherSide].map((each) => SIDE_TO_PREFIX[each as ShortcutSide] + key)
  return tokens.find(isTapToken) ?? null
}

function tapTokenToConfig(token: string, trigger: ShortcutTrigger): ShortcutConfig | null {
  if (token === 'Fn') return { key: 'Fn', side: null, trigger }
  const [, side, key] = /^(Left|Right)(Command|Option|Control|Shift)$/.exec(token) ?? []
  if (!side) return null
  return { key: key as ShortcutKey, side: side === 'Left' ? 'left' : 'right', trigger }
}

export function shortcutSettingsToUserHotkeys(settings: ShortcutSettings): UserHotkeys {
  const { useOneKeyForBoth, talkShortcut, dictationShortcut } = normalizeShortcutSettings(settings)
  const hold = configToTapToken(talkShortcut, true) ?? 'Fn'
  const tap = useOneKeyForBoth ? hold : (configToTapToken(dictationShortcut, false) ?? 'Fn')
  return {
    primaryHotKey: buildToggleHotkey(dictationShortcut.trigger === 'single' ? 'single' : 'double', tap),
    pushToTalkHotKey: hold,
  }
}

export function userHotkeysToShortcutSettings(hotkeys: UserHotkeys): ShortcutSettings {
  const toggle = getToggleTapToken(hotkeys.primaryHotKey)
  return normalizeShortcutSettings({
    useOneKeyForBoth: isUnifiedTrigger(hotkeys),
    talkShortcut: tapTokenToConfig(hotkeys.pushToTalkHotKey.trim(), 'hold') ?? DEFAULT_TALK_SHORTCUT,
    dictationShortcut:
      (toggle && tapTokenToConfig(toggle, getToggleMode(hotkeys.primaryHotKey))) ??
      DEFAULT_DICTATION_SHORTCUT,
  })
}
