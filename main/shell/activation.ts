import type { Platform } from '../../platform'
import type { ShellState } from './state'
import type { MainWindow } from './window/main-window'

/** A press on the widget activates the application too; this long it may take to be known as one. */
const ACTIVATE_DELAY_MS = 80

/** Brings the window back when the user opens the running application once more. */
export function followActivation(
  { app }: Pick<Platform, 'app'>,
  state: ShellState,
  mainWindow: MainWindow,
): void {
  app.onActivate(() => {
    if (state.isQuittingRequested()) return
    setTimeout(() => {
      if (state.isWidgetInteractionInProgress()) return
      const window = mainWindow.get()
      if (!window) return mainWindow.createAppWindow()
      if (window.isVisible()) return
      if (window.isMinimized()) window.restore()
      window.show()
      window.focus()
    }, ACTIVATE_DELAY_MS)
  })
}
