import type { Point, Rectangle } from './system'
import type { Unsubscribe } from './unsubscribe'

export interface WindowOptions {
  title: string
  width: number
  height: number
  /** The least size, as far as every screen has room for it. */
  minWidth?: number
  minHeight?: number
  /** Image file. */
  icon?: string
  /**
   * "controls" draws the system's own minimise, maximise and close buttons over the page's top edge, "none"
   * draws nothing. The page moves the window by elements whose CSS says `--app-region: drag`.
   */
  frame: 'controls' | 'none'
  resizable?: boolean
  maximizable?: boolean
  /** A panel floats above all windows, stays out of the taskbar and never takes the keyboard. */
  panel?: boolean
  /** Absent: the page gets no way to the core. */
  bridge?: PageBridge
}

/** How the application's own page reaches the core. Other pages and frames never see any of it. */
export interface PageBridge {
  /** Source text of a bundled script that runs before the page's own code, at every load. */
  script: string
  /** Called once for every load; the script finds the answer, as JSON carries it, in the variable `bridgeData`. */
  data(): unknown
}

/** The application's own page, an address of a development server, or a page given as text. */
export type PageContent = { page: string } | { url: string } | { html: string }

export type EditCommand = 'undo' | 'redo' | 'cut' | 'copy' | 'paste' | 'delete' | 'selectAll'

export interface Windows {
  /** The window is not shown yet. Commands may follow at once: they are carried out in their order. */
  create(options: WindowOptions): AppWindow
  /** Windows that are not destroyed, oldest first. */
  all(): AppWindow[]
  /** After `create`, before its caller goes on. */
  onCreated(listener: (window: AppWindow) => void): Unsubscribe
}

/** Commands to a destroyed window do nothing, and its queries answer false or zero. */
export interface AppWindow {
  readonly id: number
  readonly page: Page

  load(content: PageContent): void
  show(): void
  /** Shows the window and leaves the keyboard where it is. */
  showInactive(): void
  hide(): void
  focus(): void
  blur(): void
  moveToTop(): void
  minimize(): void
  restore(): void
  maximize(): void
  unmaximize(): void
  setFullScreen(on: boolean): void
  setShownInTaskbar(on: boolean): void
  setBounds(bounds: Rectangle): void
  /** Lets the mouse through to whatever lies below. */
  setIgnoreMouse(on: boolean): void
  /** Carries a file out of the window with the mouse, as long as its button is down. The image is a PNG data URL. */
  startFileDrag(drag: { file: string; image: string }): void
  /** Raises a close request, which may be refused; the page may take its time over its last words. */
  close(): void
  /** Raises no close request and cannot be held up. */
  destroy(): void

  isDestroyed(): boolean
  isVisible(): boolean
  isFocused(): boolean
  isMinimized(): boolean
  isMaximized(): boolean
  isFullScreen(): boolean
  isMinimizable(): boolean
  isMaximizable(): boolean
  getBounds(): Rectangle

  /** The page has its first content, whether or not the window is shown. Once in a window's life. */
  onReadyToShow(listener: () => void): Unsubscribe
  /** Somebody wants the window closed; `refuse` keeps it as it is. */
  onCloseRequest(listener: (refuse: () => void) => void): Unsubscribe
  /** The window is gone, however it went; it answers as destroyed. */
  onClosed(listener: () => void): Unsubscribe
  onFocus(listener: () => void): Unsubscribe
  onShow(listener: () => void): Unsubscribe
  onHide(listener: () => void): Unsubscribe
  onMinimize(listener: () => void): Unsubscribe
  onRestore(listener: () => void): Unsubscribe
}

export interface Page {
  /** From the start of a load of the top frame until everything that belongs to it has arrived. */
  isLoading(): boolean
  onLoaded(listener: () => void): Unsubscribe
  /** Another page, or the same one again, has taken the place of the last one. Not for the first load. */
  onNavigated(listener: () => void): Unsubscribe
  /** The page's process ended by itself. The page is loaded again, unless it keeps happening. */
  onGone(listener: () => void): Unsubscribe
  onTitleChanged(listener: (title: string) => void): Unsubscribe
  /**
   * The page wants to go to, or open a window on, an address that is not its own. It never gets there: what
   * becomes of the address is the listener's choice.
   */
  onLinkRequested(listener: (url: string) => void): Unsubscribe

  /** The value of the script's last expression, as JSON carries it, awaited if it is a promise; rejects when it throws. */
  evaluate(script: string): Promise<unknown>
  /** Types into the element that has the page's focus, as the user would. */
  insertText(text: string): Promise<void>
  edit(command: EditCommand): void
  reload(options?: { bypassCache: boolean }): void
  /** 0 is the page's normal size; each step of 1 is a fifth more or less. */
  getZoomLevel(): number
  setZoomLevel(level: number): void
  /** Whether the page may be slowed down while nobody sees it. */
  setBackgroundThrottling(on: boolean): void
  toggleDeveloperTools(): void
  /** From now on the developer tools stay closed, also to their keys. */
  lockDeveloperTools(): void
}

export type { Point, Rectangle }
