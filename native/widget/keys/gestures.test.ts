import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { createTokenOf } from '../../../shared/hotkeys/codes'
import { createGestures, type Gesture, type HotkeySettings } from './gestures'

const CODES: Record<string, number> = {
  Fn: 151,
  StandIn: 127,
  LeftShift: 50,
  LeftControl: 37,
  RightOption: 108,
  LeftCommand: 133,
  F13: 191,
  c: 54,
  v: 55,
}

const both: HotkeySettings = {
  primaryHotKey: 'Double+Fn',
  pushToTalkHotKey: 'Fn',
  pushToTalkSuspended: false,
}

beforeEach(() => void vi.useFakeTimers({ now: 1_000_000 }))
afterEach(() => void vi.useRealTimers())

function create(settings: HotkeySettings, fnKeycode = CODES.StandIn!) {
  const seen: string[] = []
  const gestures = createGestures({
    now: Date.now,
    after(ms, run) {
      const timer = setTimeout(run, ms)
      return () => clearTimeout(timer)
    },
    tokenOf: createTokenOf(fnKeycode),
    emit: (gesture) => seen.push(describeGesture(gesture)),
  })
  gestures.configure(settings)
  /** "+Fn 250 -Fn": press, wait 250 ms, release. "click" presses a mouse button. */
  function play(script: string): string {
    for (const step of script.split(' ')) {
      const code = CODES[step.slice(1)]
      if (/^\d/.test(step)) vi.advanceTimersByTime(Number(step))
      else if (step === 'click') for (const pressed of [true, false]) gestures.button(1, pressed)
      else if (step.startsWith('+')) gestures.press(code!)
      else gestures.release(code!)
    }
    return seen.join(' ')
  }
  return { ...gestures, play, seen }
}

function describeGesture(gesture: Gesture): string {
  if (gesture.kind === 'start') return `start:${gesture.key}`
  return gesture.kind === 'captured' ? `captured:${gesture.token}` : gesture.kind
}

test.each<[string, Partial<HotkeySettings>, string, string]>([
  ['a hold talks until the key is up', {}, '+Fn 250 -Fn', 'armed start:Fn stop'],
  ['another key stands for Fn', {}, '+StandIn 250 -StandIn', 'armed start:Fn stop'],
  ['one tap is nothing', {}, '+Fn 80 -Fn 600', 'armed'],
  ['two taps toggle once', {}, '+Fn 80 -Fn 100 +Fn 80 -Fn', 'armed armed toggle'],
  ['a third tap starts anew', {}, '+Fn 50 -Fn 50 +Fn 50 -Fn 50 +Fn 50 -Fn', 'armed armed toggle armed'],
  ['two slow taps are two single ones', {}, '+Fn 80 -Fn 600 +Fn 80 -Fn', 'armed armed'],
  ['a tap before a hold toggles nothing', {}, '+Fn 80 -Fn 80 +Fn 300 -Fn', 'armed armed start:Fn stop'],
  [
    'what is pressed while talking by Fn changes nothing',
    {},
    '+Fn click 300 +c 20 -c click 300 -Fn',
    'armed start:Fn stop',
  ],
  [
    'a text that is pasted just as Fn goes down leaves the hold alone',
    {},
    '+Fn 100 +LeftControl +c 10 -c -LeftControl 200 -Fn',
    'armed start:Fn stop',
  ],
  [
    'a shortcut with that very key, by which the application pastes, leaves the hold alone',
    {},
    '+StandIn 300 +LeftShift +StandIn 2 -StandIn -LeftShift 300 -StandIn',
    'armed start:Fn stop',
  ],
  [
    'also just as the key goes down',
    {},
    '+StandIn 100 +LeftShift +StandIn 2 -StandIn -LeftShift 200 -StandIn',
    'armed start:Fn stop',
  ],
  ...['Fn', 'RightOption'].map((key): [string, Partial<HotkeySettings>, string, string] => [
    `the last letter may still be down as ${key} is held`,
    { pushToTalkHotKey: key },
    `+c 20 +${key} 30 -c 250 -${key}`,
    `armed start:${key} stop`,
  ]),
  ['or is tapped twice', {}, '+c 20 +Fn 30 -c 30 -Fn 100 +Fn 80 -Fn', 'armed armed toggle'],
  [
    'also while a text is pasted',
    {},
    '+c 20 +Fn 50 +LeftControl +v 10 -v -LeftControl 200 -c -Fn',
    'armed start:Fn stop',
  ],
  [
    'a Shift that comes too late for its letter is no single tap',
    { primaryHotKey: 'Single+LeftShift' },
    '+c 20 +LeftShift 30 -c 30 -LeftShift',
    '',
  ],
  ['what is pressed with Fn is no hold', {}, '+Fn 100 +c 60 -c 200 -Fn', 'armed'],
  [
    'a shortcut is no hold',
    { pushToTalkHotKey: 'LeftControl' },
    '+LeftControl 100 +c 300 -c -LeftControl',
    'armed',
  ],
  [
    'a shortcut that was pressed slowly ends the take, and none begins until its keys are up',
    { pushToTalkHotKey: 'LeftControl' },
    '+LeftControl 300 +c -c 300 +c -c -LeftControl +LeftControl 300 -LeftControl',
    'armed start:LeftControl cancel armed start:LeftControl stop',
  ],
  [
    'a click with the key held is a shortcut, too',
    { pushToTalkHotKey: 'LeftControl' },
    '+LeftControl 100 click 300 -LeftControl +LeftControl 300 click -LeftControl',
    'armed armed start:LeftControl cancel',
  ],
  [
    'whoever has been speaking for long just clicks',
    { pushToTalkHotKey: 'LeftControl' },
    '+LeftControl 8000 click +c -c -LeftControl',
    'armed start:LeftControl stop',
  ],
  [
    'the talk key inside a shortcut is no hold either',
    { pushToTalkHotKey: 'LeftShift' },
    '+LeftControl 20 +LeftShift 400 -LeftShift -LeftControl',
    '',
  ],
  [
    'a single tap toggles',
    { primaryHotKey: 'Single+RightOption' },
    '+RightOption 300 -RightOption',
    'toggle',
  ],
  ['a long press is no tap', { primaryHotKey: 'Single+RightOption' }, '+RightOption 900 -RightOption', ''],
  [
    'an older double value',
    { primaryHotKey: 'DoubleShift' },
    '+LeftShift -LeftShift 90 +LeftShift -LeftShift',
    'toggle',
  ],
  [
    'typing capitals is no double tap',
    { primaryHotKey: 'DoubleShift' },
    '+LeftShift 50 -LeftShift 30 +c -c 30 +LeftShift 50 -LeftShift',
    '',
  ],
  [
    'a chord toggles when it is let go',
    { primaryHotKey: 'Command+Shift' },
    '+LeftCommand +LeftShift 50 -LeftShift -LeftCommand',
    'toggle',
  ],
  [
    'Control counts where Command is labelled Ctrl',
    { primaryHotKey: 'Command+Shift' },
    '+LeftControl +LeftShift -LeftControl -LeftShift',
    'toggle',
  ],
  [
    'a chord with one more key is a shortcut',
    { primaryHotKey: 'Command+Shift' },
    '+LeftCommand +LeftShift +c -c -LeftShift -LeftCommand',
    '',
  ],
  [
    'an accelerator belongs to the core',
    { primaryHotKey: 'Control+Shift+C' },
    '+LeftControl +LeftShift +c -c',
    '',
  ],
  [
    'while a hotkey is chosen, keys are only told',
    { pushToTalkSuspended: true },
    '+Fn 300 -Fn +F13 -F13 +c -c',
    'captured:Fn captured:F13',
  ],
])('%s', (_, settings, script, expected) => {
  expect(create({ ...both, ...settings }).play(script)).toBe(expected)
})

test('a right Alt that stands for Fn is still part of shortcuts', () => {
  const gestures = create(both, CODES.RightOption)
  expect(gestures.play('+RightOption 300 +c -c -RightOption')).toBe('armed start:Fn cancel')
})

test('a key that was held before means nothing until it has been let go', () => {
  const gestures = create(both)
  gestures.holdFromBefore([CODES.Fn!])
  expect(gestures.play('+Fn 300 -Fn')).toBe('')
  expect(gestures.play('+Fn 300 -Fn')).toBe('armed start:Fn stop')
})

test('a take ends when its key loses its meaning', () => {
  const gestures = create(both)
  gestures.play('+Fn 300')
  gestures.configure({ ...both, pushToTalkHotKey: 'F13' })
  expect(gestures.play('-Fn')).toBe('armed start:Fn stop')
})

test('a release that got lost does not switch the hotkeys off', () => {
  expect(create(both).play('+LeftCommand +Fn 20000 +Fn 250 -Fn')).toBe('armed start:Fn stop')
})
