import { WIDGET_BRIDGE_CHANNELS } from '../desktop/widget/channels'
import { EMPTY_OVERLAY, type WidgetOverlay } from '../desktop/widget/snapshot'
import type { WidgetState } from '../desktop/widget/state'
import type { WidgetCommand } from '../ipc/notifications'

const WISHES_TO_SPEAK = ['start-recording', 'toggle-recording']

type Card = Partial<WidgetOverlay>

const SIGN_IN: Card = {
  pasteText: 'Please sign in again',
  pasteFooterText: 'Your session has ended. Everything you dictated is still here.',
  pasteActionLabel: 'Sign in',
  pastePersist: true,
}
const SET_UP: Card = {
  pasteText: 'Your set-up is waiting',
  pasteFooterText: 'Finish it, and you can talk in every program.',
  pasteActionLabel: 'Continue',
  pasteDismissAfterMs: 8000,
}

interface WaitingCardDeps {
  isSignedIn(): boolean
  /** Somebody has closed the window in the middle of their set-up. */
  isSetUpHidden(): boolean
  widget: { isRunning(): boolean; state: Pick<WidgetState, 'report'> }
}

/**
 * The widget stays while the closed main window waits for something without which nobody can dictate. It tells
 * whoever wants to speak, and the card's button opens the window.
 */
export function createWaitingCard({ isSignedIn, isSetUpHidden, widget }: WaitingCardDeps) {
  function show(card: Card): void {
    widget.state.report({
      channel: WIDGET_BRIDGE_CHANNELS.STATE_CHANGED,
      payload: {
        phase: 'idle',
        isProcessing: false,
        ...EMPTY_OVERLAY,
        pasteActionSection: 'account',
        ...card,
      },
    })
  }

  return {
    /** Says on the widget that the session has ended, since nobody may be looking at the window. */
    askToSignIn: () => show(SIGN_IN),
    /** Takes the card away once somebody has signed in, maybe another person. */
    signedIn: () =>
      widget.state.report({ channel: WIDGET_BRIDGE_CHANNELS.OVERLAY_PATCH, payload: EMPTY_OVERLAY }),
    /** Whether a card is the answer to what somebody did on the widget. */
    answers({ action }: WidgetCommand): boolean {
      if (!widget.isRunning() || !WISHES_TO_SPEAK.includes(action)) return false
      if (isSignedIn() && !isSetUpHidden()) return false
      show(isSignedIn() ? SET_UP : SIGN_IN)
      return true
    },
  }
}
