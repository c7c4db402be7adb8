import { expect, it } from 'vitest'
import { effectOf } from './presses'

it.each<[effect: ReturnType<typeof effectOf>, chords: string]>([
  [
    'none',
    'Ctrl+c Super+Left Alt+Tab Alt+Shift+ISO_Left_Tab Ctrl+Alt+Right Shift_L Control_R dead_acute Pause',
  ],
  ['stays', 'a Shift+A space Left End BackSpace Ctrl+BackSpace Ctrl+Left Ctrl+v Shift+Return'],
  [
    'leaves',
    'Tab Shift+ISO_Left_Tab Return Enter Escape Ctrl+l Ctrl+Tab Alt+d F6 Ctrl+Return Shift+Left Ctrl+a',
  ],
])('takes it that the place for the next text %s after any of: %s', (effect, chords) => {
  const effects = chords.split(' ').map((chord) => {
    const key = chord.split('+').at(-1)!.replace('space', ' ')
    return [chord, effectOf({ chord, character: key.length === 1 && !/Ctrl|Alt/.test(chord) ? key : '' })]
  })
  expect(effects).toEqual(chords.split(' ').map((chord) => [chord, effect]))
})
