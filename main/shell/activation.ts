import type { Platform } from '../../platform'
import type { ShellState } from './state'
import type { MainWindow } from './window/main-window'

/** A press on the widget activates the application too; this long it may take to be known as one. */
const ACTIVATE_DELAY_MS = 80

/** The user opened the running application once more: the window comes back. */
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
