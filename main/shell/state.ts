import type { Platform } from '../../platform'

const WIDGET_INTERACTION_MS = 200

/** What the whole core asks of the shell's present state. */
export function createShellState({ app, can }: Pick<Platform, 'app' | 'can'>) {
  let quitting = false
  let trainingMode = false
  let widgetInteraction: NodeJS.Timeout | null = null

  /** Windows that close from now on close for good. */
  const setQuittingFlag = () => {
    quitting = true
  }

  return {
    isQuittingRequested: () => quitting,
    setQuittingFlag,
    /** The end was called off: an update could not be installed. */
    clearQuittingFlag() {
      quitting = false
    },
    requestQuit() {
      setQuittingFlag()
      app.quit()
    },

    /** Onboarding lets the user practise: pastes only reach the clipboard. */
    isOnboardingTrainingMode: () => trainingMode,
    setOnboardingTrainingMode(enabled: boolean) {
      trainingMode = enabled
    },

    /**
     * A press on the widget must not bring the main window forward, as it does where a press activates all of an
     * application. Elsewhere a window that gains the focus now is one that the user wants.
     */
    widgetInteractionGuard() {
      if (!can.dock || trainingMode) return
      if (widgetInteraction) clearTimeout(widgetInteraction)
      widgetInteraction = setTimeout(() => {
        widgetInteraction = null
      }, WIDGET_INTERACTION_MS)
    },
    isWidgetInteractionInProgress: () => widgetInteraction !== null,
  }
}
export type ShellState = ReturnType<typeof createShellState>
