import type { WidgetCommand } from '../ipc/notifications'
import type { ShowWidgetIfSessionValid } from './widget-start'
import type { MainWindow } from './window/main-window'

interface CommandDeliveryDeps {
  /** Answers "legacy" while the runtime is inactive: then the page acts on the command. */
  dispatchWidgetCommand(command: WidgetCommand): 'controller' | 'legacy'
  mainWindow: Pick<MainWindow, 'get' | 'wakeRendererForDictation' | 'sendWhenLoaded'>
  showWidgetIfSessionValid: ShowWidgetIfSessionValid
}

/** Hands what was asked by a key, the tray or the widget to whoever acts on it: the runtime, or else the page. */
export function createCommandDelivery(deps: CommandDeliveryDeps) {
  const { dispatchWidgetCommand, mainWindow } = deps

  function sendToPage(command: WidgetCommand): void {
    if (!mainWindow.get()) return
    mainWindow.wakeRendererForDictation()
    mainWindow.sendWhenLoaded('widget-hotkey', command)
  }

  return {
    dispatchWidgetCommand,
    sendWidgetHotkey(command: WidgetCommand): void {
      if (dispatchWidgetCommand(command) === 'legacy') sendToPage(command)
    },
    async sendWidgetAction(action: string, source: WidgetCommand['source'] = 'global_hotkey'): Promise<void> {
      const command: WidgetCommand = { action, source }
      if (dispatchWidgetCommand(command) === 'controller') return
      if (!mainWindow.get()) await deps.showWidgetIfSessionValid()
      sendToPage(command)
    },
  }
}
