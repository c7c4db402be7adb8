// @vitest-environment happy-dom

import { render } from '@testing-library/react'
import { expect, it } from 'vitest'
import { BothGestures } from './recording-hint'

// In the first two rows one key serves both gestures and is named once. The last row's hotkey has
// no tap token, so handsFreeOf reads it as a hold and prints the whole combination.
it.each([
  ['Double+Fn', 'Fn', 'Hold or double-tap Fn (Pause)'],
  ['Single+RightOption', 'RightOption', 'Hold or tap Right Alt'],
  ['Double+LeftShift', 'Fn', 'Hold Fn (Pause) or double-tap Left Shift'],
  ['Alt+Shift', 'LeftControl', 'Hold Left Ctrl or hold Alt + Shift'],
])('says how to talk with %s and %s', (primaryHotKey, pushToTalkHotKey, sentence) => {
  // Set before rendering, because the label of the Fn key is worked out during the render.
  window.WEMBRIX_FN_KEY = 'Pause'
  const { container } = render(<BothGestures hotkeys={{ primaryHotKey, pushToTalkHotKey }} />)
  expect(container.textContent).toBe(sentence)
})
