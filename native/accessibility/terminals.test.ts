import { expect, it } from 'vitest'
import { harmlessInTerminal, hasTerminalKeys, isTerminal } from './terminals'

it.each([
  ['XTerm', true],
  ['UXTerm', true],
  ['URxvt', true],
  ['Gnome-terminal', true],
  ['Xfce4-terminal', true],
  ['Terminator', true],
  ['org.kde.konsole', true],
  ['kitty', true],
  ['QTerminal', true],
  ['firefox', false],
  ['Gedit', false],
  ['', false],
])('knows whether %s is a terminal', (id, terminal) => expect(isTerminal(id)).toBe(terminal))

it('spares editors that take keys as a terminal does, and leaves them their lines', () => {
  expect(hasTerminalKeys('Emacs')).toBe(true)
  expect(isTerminal('Emacs')).toBe(false)
})

it('leaves nothing in a text that a prompt would run', () => {
  expect(harmlessInTerminal('ls\nrm -r x\r\n  echo\u2028é 😀')).toBe('ls rm -r x echo é 😀')
  expect(harmlessInTerminal('a\u001b[201~\u0003b\tc\u009b')).toBe('a[201~b c')
})
