import { expect, it } from 'vitest'
import { copiesOnlySelections } from './habits'

it.each([
  ['Chromium', true],
  ['google-chrome-unstable', true],
  ['org.mozilla.firefox', true],
  ['Slack', true],
  ['Code', false],
  ['libreoffice-calc', false],
  ['jetbrains-idea', false],
  ['Emacs', false],
  ['kitty', false],
  ['operator', false],
  ['', false],
])('knows whether copying does nothing without a selection in %s', (id, harmless) =>
  expect(copiesOnlySelections(id)).toBe(harmless),
)
