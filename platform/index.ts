// The desktop under the core. The core asks this interface and never the operating system, so that another
// desktop, or a test, can take its place as a whole.

import type { App } from './app'
import type { Clipboard } from './clipboard'
import type { Images } from './images'
import type { InstalledApps } from './installed-apps'
import type { Menus, Notifications, Shortcuts, Tray } from './presence'
import type { Session } from './session'
import type { Encryption, FnKey, LoginItem, Network, Permissions, Power, Screen } from './system'
import type { Updates } from './updates'
import type { Windows } from './window'

export type * from './app'
export type * from './clipboard'
export type * from './images'
export type * from './installed-apps'
export type * from './presence'
export type * from './session'
export type * from './system'
export type * from './unsubscribe'
export type * from './updates'
export type * from './window'

/**
 * What this desktop can do. Behaviour is chosen by these, never by the platform's name; a capability that is
 * off gets the behaviour that is described for systems without it.
 */
export interface Capabilities {
  /** The floating widget program runs here. */
  widget: boolean
  /** Text in other programs can be read and written. */
  accessibility: boolean
  /** The system's own speech recognition runs here. */
  speech: boolean
  /** Microphone, accessibility and speech have a status worth asking for. */
  permissions: boolean
  /** Speech is recognised only for whom the user lets, who can think better of it at any time. */
  speechConsent: boolean
  installedApps: boolean
  tray: boolean
  loginItem: boolean
  /** One menu bar for the whole application. */
  applicationMenu: boolean
  /** The application has a place of its own in a dock, with an activation policy. */
  dock: boolean
  /** Accessibility is granted by dragging the application into a list. */
  grantHelper: boolean
  /** The system does something of its own on the Fn key, and can be told not to. */
  fnPreference: boolean
}

export interface Platform {
  /** Chooses key labels and the word that the backend is told; decides no behaviour. */
  readonly name: 'darwin' | 'win32' | 'linux'
  readonly can: Readonly<Capabilities>
  readonly app: App
  readonly windows: Windows
  readonly session: Session
  readonly tray: Tray
  readonly menus: Menus
  readonly clipboard: Clipboard
  readonly notifications: Notifications
  readonly shortcuts: Shortcuts
  readonly permissions: Permissions
  readonly installedApps: InstalledApps
  readonly images: Images
  readonly encryption: Encryption
  readonly updates: Updates
  readonly power: Power
  readonly network: Network
  readonly loginItem: LoginItem
  readonly screen: Screen
  readonly fnKey: FnKey
}
