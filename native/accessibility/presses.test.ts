import { expect, it } from 'vitest'
import { type Effect, effectOf } from './presses'

it.each<[Effect, string]>([
  [
    'none',
    'Ctrl+c Super+Left Alt+Tab Alt+Shift+ISO_Left_Tab Ctrl+Alt+Right Shift_L Control_R dead_acute Pause',
  ],
  ['writes', 'a Shift+A BackSpace Ctrl+BackSpace Ctrl+v Shift+Return'],
  ['moves', 'Left End Page_Up Ctrl+Left'],
  [
    'leaves',
    'Tab Shift+ISO_Left_Tab Return Enter Escape Ctrl+l Ctrl+Page_Up Alt+d F6 Ctrl+Return Shift+Left Ctrl+a',
  ],
])('knows that this %s: %s', (effect, chords) => {
  for (const chord of chords.split(' ')) {
    const character = /^(Shift\+)?.$/.test(chord) ? chord.slice(-1) : ''
    expect([chord, effectOf({ chord, character })]).toEqual([chord, effect])
  }
})
