/*
 * Checks which card the widget shows when somebody wants to speak, by reading the last message
 * reported to a mocked widget state.
 */
import { expect, test, vi } from 'vitest'
import type { WidgetBridgeMessage } from '../desktop/widget/channels'
import type { WidgetOverlay } from '../desktop/widget/snapshot'
import { createWaitingCard } from './waiting-card'

// In the last row both reasons apply, and the missing sign-in wins over the unfinished set-up.
test.each([
  ['signed in', true, false, false, null],
  ['with the set-up closed halfway', true, true, true, 'Your set-up is waiting'],
  ['signed out', false, true, true, 'Please sign in again'],
])('whoever wants to speak %s', (_, isSignedIn, isSetUpHidden, isAnswered, text) => {
  const report = vi.fn<(message: WidgetBridgeMessage) => void>()
  const card = createWaitingCard({
    isSignedIn: () => isSignedIn,
    isSetUpHidden: () => isSetUpHidden,
    widget: { isRunning: () => true, state: { report } },
  })
  // Other actions are not answered, whatever the session.
  expect(card.answers({ action: 'open-styles' })).toBe(false)
  expect(card.answers({ action: 'start-recording' })).toBe(isAnswered)
  const shown = () => report.mock.lastCall?.[0].payload as WidgetOverlay | undefined
  expect(shown()?.pasteText ?? null).toBe(text)
  // The patch clears the card's text.
  card.signedIn()
  expect(shown()?.pasteText).toBeNull()
})
