/*
 * Connects request channels to the main window, its page, the shell state, the menu and the
 * widget. The window is looked up anew on each request, so the handlers can be registered before a
 * window exists and go on working after it was replaced. Without a window, commands on it or its
 * page do nothing, and questions about it answer zero or false.
 */
import type { EditCommand, Platform } from '../../../platform'
import type { WidgetCommand } from '../../ipc/notifications'
import type { Handle } from '../../ipc/registry'
import type { OpenLink } from '../links'
import type { ApplicationMenu } from '../menu'
import type { ShellState } from '../state'
import type { MainWindow } from './main-window'

const ZOOM_STEP = 0.5

/**
 * The literal keys serve as channel names in the loop below, and satisfies has the compiler reject
 * a value that is no edit command.
 */
const EDIT_COMMANDS = {
  'web-undo': 'undo',
  'web-redo': 'redo',
  'web-cut': 'cut',
  'web-copy': 'copy',
  'web-paste': 'paste',
  'web-delete': 'delete',
  'web-select-all': 'selectAll',
} as const satisfies Record<string, EditCommand>

interface WindowHandlerDeps {
  platform: Pick<Platform, 'name'>
  mainWindow: MainWindow
  state: ShellState
  menu: Pick<ApplicationMenu, 'setEditMenuVisible'>
  openLink: OpenLink
  sendWidgetAction(action: string, source: 'window_api'): Promise<void>
  /** Answers "legacy" when the runtime is inactive and the page has to act on the command. */
  dispatchWidgetCommand(command: WidgetCommand): 'controller' | 'legacy'
}

/** What the window's own frame, menus and shortcuts ask of the main window, whichever it is at the time. */
export function registerWindowHandlers(handle: Handle, deps: WindowHandlerDeps): void {
  const { mainWindow, state } = deps
  // Keeps the getter, not its result; a window stored here would go stale once it was closed. It
  // is called apart from its object, so get must not rely on "this".
  const window = mainWindow.get
  const page = () => window()?.page

  handle('window-init', () => {
    // The size falls back as a pair, because destructuring undefined would throw.
    const { width, height } = window()?.getBounds() ?? { width: 0, height: 0 }
    return {
      width,
      height,
      minimizable: window()?.isMinimizable() ?? false,
      maximizable: window()?.isMaximizable() ?? false,
      platform: deps.platform.name,
    }
  })
  handle('window-is-minimizable', () => window()?.isMinimizable() ?? false)
  handle('window-is-maximizable', () => window()?.isMaximizable() ?? false)
  handle('window-minimize', () => window()?.minimize())
  handle('window-maximize', () => window()?.maximize())
  handle('window-maximize-toggle', () => {
    // Without a window the test is undefined, and the other branch does nothing either.
    if (window()?.isMaximized()) window()?.unmaximize()
    else window()?.maximize()
  })
  handle('window-close', () => window()?.close())
  handle('window-show-and-focus', () => mainWindow.showAndFocusMainWindow())
  handle('window-set-close-holds', (holds) => mainWindow.setMainWindowCloseHolds(holds))
  handle('window-set-onboarding-training-mode', (enabled) => state.setOnboardingTrainingMode(enabled))
  handle('window-set-text-input-focused', (focused) => deps.menu.setEditMenuVisible(focused))

  for (const [channel, command] of Object.entries(EDIT_COMMANDS)) {
    // Object.entries widens the keys to string, and the cast gives them back their channel names.
    handle(channel as keyof typeof EDIT_COMMANDS, () => page()?.edit(command))
  }
  handle('web-reload', () => page()?.reload())
  handle('web-force-reload', () => page()?.reload({ bypassCache: true }))
  handle('web-toggle-devtools', () => page()?.toggleDeveloperTools())
  // Returns a handler that reads the level when it is called, so steps add up from wherever the
  // page is: 0.5 becomes 1 on zooming in. It sets no bounds of its own.
  const zoomBy = (step: number) => () => page()?.setZoomLevel((page()?.getZoomLevel() ?? 0) + step)
  handle('web-actual-size', () => page()?.setZoomLevel(0))
  handle('web-zoom-in', zoomBy(ZOOM_STEP))
  handle('web-zoom-out', zoomBy(-ZOOM_STEP))
  // Asks for the opposite of the present state, read at the moment of the request.
  handle('web-toggle-fullscreen', () => window()?.setFullScreen(!window()?.isFullScreen()))
  handle('web-open-url', deps.openLink)

  handle('widget-toggle-recording', () => deps.sendWidgetAction('toggle-recording', 'window_api'))
  handle('widget-set-tone', (toneId) => {
    const command: WidgetCommand = { action: 'set-tone', toneId }
    // With "controller" the runtime has taken the command, and sending it as well would have the
    // style set twice. With "legacy" the page gets the same command and acts on it.
    if (deps.dispatchWidgetCommand(command) === 'legacy') mainWindow.send('widget-hotkey', command)
  })
}
