import { WIDGET_BRIDGE_CHANNELS } from '../desktop/widget/channels'
import { EMPTY_OVERLAY } from '../desktop/widget/snapshot'
import type { WidgetState } from '../desktop/widget/state'
import type { WidgetCommand } from '../ipc/notifications'

const WISHES_TO_SPEAK = ['start-recording', 'toggle-recording']

interface SignInCardDeps {
  isSignedIn(): boolean
  widget: { isRunning(): boolean; state: Pick<WidgetState, 'report'> }
}

/**
 * A session can end while the main window is closed. The widget stays then and says so, and says it again to whoever
 * wants to speak. Its button opens the main window, which shows the sign-in.
 */
export function createSignInCard({ isSignedIn, widget }: SignInCardDeps) {
  function show(): void {
    widget.state.report({
      channel: WIDGET_BRIDGE_CHANNELS.STATE_CHANGED,
      payload: {
        phase: 'idle',
        isProcessing: false,
        ...EMPTY_OVERLAY,
        pasteText: 'Please sign in again',
        pasteFooterText: 'Your session has ended. Everything you dictated is still here.',
        pasteActionLabel: 'Sign in',
        pasteActionSection: 'account',
        pastePersist: true,
      },
    })
  }

  return {
    show,
    /** Whether the card is the answer to what somebody did on the widget. */
    answers({ action }: WidgetCommand): boolean {
      if (isSignedIn() || !widget.isRunning() || !WISHES_TO_SPEAK.includes(action)) return false
      show()
      return true
    },
  }
}
