// Where the application shows itself outside its windows.

export interface MenuItem {
  label: string
  click(): void
}

export interface TrayOptions {
  /** Image file, drawn at the size that the desktop gives its icons. */
  icon: string
  tooltip: string
  menu: (MenuItem | 'separator')[]
}

export interface Tray {
  /** Takes the place of an icon that is there already. A press on the icon opens the menu. */
  show(options: TrayOptions): void
  remove(): void
}

/** The standard commands, worded and carried out by the system. */
export type MenuRole =
  | 'about'
  | 'services'
  | 'hide'
  | 'hideOthers'
  | 'showAll'
  | 'quit'
  | 'undo'
  | 'redo'
  | 'cut'
  | 'copy'
  | 'paste'
  | 'delete'
  | 'selectAll'
  | 'minimize'
  | 'zoom'
  | 'close'
  | 'front'

export interface Menus {
  /** Replaces the whole menu bar; nothing where `can.applicationMenu` is off. */
  setApplicationMenu(menus: { label: string; items: (MenuRole | 'separator')[] }[]): void
}

export interface Notifications {
  isSupported(): boolean
  /** Fails silently: nothing may depend on a notification having been seen. */
  show(notification: { title: string; body: string }): void
}

export interface Shortcuts {
  /**
   * Calls back at every press of the combination ("CommandOrControl+Shift+Space"), whichever program is in
   * front. False when it is taken or cannot be understood.
   */
  register(accelerator: string, callback: () => void): Promise<boolean>
  unregister(accelerator: string): void
  unregisterAll(): void
}
