import { expect, it } from 'vitest'
import { applicationNames } from './application-names'

it.each([
  ['code', '/usr/bin/code', 'Code', ['code', 'code', 'code']],
  [
    'org.gnome.TextEditor',
    'gnome-text-editor',
    null,
    ['org.gnome.texteditor', 'org.gnome.texteditor', 'gnome-text-editor'],
  ],
  [
    'google-chrome',
    '/usr/bin/google-chrome-stable',
    null,
    ['google-chrome', 'google-chrome', 'google-chrome-stable'],
  ],
  ['debian-xterm', 'xterm', 'XTerm', ['xterm', 'debian-xterm', 'xterm']],
  ['bare', '', null, ['bare', 'bare', 'bare']],
])('knows the names of %s', (id, executable, startupClass, names) => {
  expect(applicationNames({ entry: `${id}.desktop`, executable, startupClass })).toEqual(names)
})
