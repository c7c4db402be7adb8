import type { Unsubscribe } from './unsubscribe'

/** What another start of the application hands to the one that runs already. */
export interface SecondLaunch {
  argv: string[]
}

/** The application as a process: its identity, its paths, its beginning and its end. */
export interface App {
  readonly version: string
  /** Whether this is an installed release and not a checkout. */
  readonly isPackaged: boolean
  /** The folder that holds the application's own `out` and `resources`. */
  readonly path: string
  /** The folder that holds the packaged application, and its native programs under `native`. */
  readonly packageResourcesPath: string
  /** Where this system's user keeps the data of all applications. */
  readonly appDataPath: string
  /** The arguments of this start, without the program itself. */
  readonly argv: readonly string[]
  readonly arch: string
  /** The product version of the operating system ("12"), empty when it has none. */
  readonly systemVersion: string
  /** What the system calls itself, its version included ("Debian GNU/Linux 12 (bookworm)"), where it does. */
  readonly systemName?: string

  getName(): string
  setName(name: string): void
  /** Groups the windows in the taskbar; to be called once ready. */
  setUserModelId(id: string): void

  /** Nothing reads, creates or locks a user-data folder before this has been called. */
  setUserDataPath(path: string): void
  /** Throws until the path has been set. */
  getUserDataPath(): string
  /**
   * Where that folder's data outlives the application while the disk is full: no other user can enter it, and it goes
   * when this one logs out. Null without such a place.
   */
  getSpareDataPath(): string | null
  /**
   * Answers true to the one process for each user-data folder that may go on. False means that another runs
   * and has been handed this start's arguments: end without touching a file.
   */
  takeSingleInstanceLock(): Promise<boolean>
  /** Another start was refused the lock. Launches that arrive before the first listener wait for it. */
  onSecondLaunch(listener: (launch: SecondLaunch) => void): Unsubscribe
  /** Makes the system open links of this scheme with this application. */
  registerUrlScheme(scheme: string): Promise<void>
  /** The system hands over a link by itself (not as an argument); ones from before ready are kept. */
  onOpenUrl(listener: (url: string) => void): Unsubscribe

  /** Resolves once windows, clipboard, encryption and all the rest can be used. */
  whenReady(): Promise<void>
  isReady(): boolean

  /** Tells the user something when there may be nothing else: no window, no folder, no page. Resolves once it is read. */
  explain(title: string, body: string): Promise<void>
  /** Ends the process at once: no event, no window asked. */
  exit(code: number): never
  /** Before-quit listeners, then all windows close, then will-quit listeners, then the process ends. */
  quit(): void
  /** A quit has begun and every window is still there. Listeners run in the order they were added. */
  onBeforeQuit(listener: () => void): Unsubscribe
  /** All windows have closed. The process ends when the last listener is done, or all of the quit takes too long. */
  onWillQuit(listener: () => unknown): Unsubscribe
  /** The last window has closed. This never ends the application. */
  onAllWindowsClosed(listener: () => void): Unsubscribe
  /** The user opened the running application once more by its icon. */
  onActivate(listener: () => void): Unsubscribe
  /** One of the application's windows gained the focus. */
  onWindowFocused(listener: () => void): Unsubscribe

  /** Brings the application to the front, taking the focus from the active one. */
  focus(): void
  /** Makes the application a regular one with a place in the dock; nothing where there is no dock. */
  showInDock(icon?: string): void

  /** Hands an address to the program that the user opens such addresses with; rejects when the system refuses. */
  openExternal(url: string): Promise<void>
}
