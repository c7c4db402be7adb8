import type { Unsubscribe } from './unsubscribe'

export type PermissionState = 'granted' | 'denied' | 'restricted' | 'not-determined' | 'unknown'
export type PermissionKind = 'microphone' | 'accessibility' | 'speech'

/** Where the talk key is heard: everywhere, or only in some programs as long as something is left to do. */
export type TalkKeyReach =
  | 'everywhere'
  /** `openSettings('accessibility')` turns on what it takes, and is the user's consent to that. */
  | 'allowable'
  /** That is turned on, and the desktop begins with it when the user signs in. */
  | 'next-sign-in'
  /** GNOME's user has turned off all extensions, and with them this one. */
  | 'extensions-off'
  /** KDE's user can let it be heard everywhere. */
  | 'kde-setting'
  /** Nobody can change it. */
  | 'some-programs'

export interface Permissions {
  /** Answers at once, from what is known now. */
  microphone(): PermissionState
  /** Shows the system's prompt where it has one; read the status again afterwards. */
  askForMicrophone(): Promise<boolean>
  /** Whether other programs' text can be reached. Answers at once and never prompts. */
  isTrustedForAccessibility(): boolean
  /** Answers at once, from what is known now. Other programs' text can be reached wherever the key is heard. */
  talkKeyReach(): TalkKeyReach
  /** Leads to where this permission is granted, or sees to it where the desktop leaves that to us; false elsewhere. */
  openSettings(kind: PermissionKind): Promise<boolean>
}

/** Encryption with a key that the user's keychain holds. */
export interface Encryption {
  /** False without a keychain, or when the user keeps it locked. There is no other key to fall back to. */
  isAvailable(): boolean
  /** The keychain has been unlocked while the application runs. */
  onAvailable(listener: () => void): Unsubscribe
  /** Throws when encryption is not available. */
  encrypt(text: string): Uint8Array
  /** Throws when encryption is not available, and for bytes that `encrypt` did not make with this key. */
  decrypt(bytes: Uint8Array): string
}

export interface Power {
  /** The machine woke up. */
  onResume(listener: () => void): Unsubscribe
  /** Whether the screen is locked. False also where the system doesn't say. */
  isLocked(): boolean
  onLock(listener: () => void): Unsubscribe
  onUnlock(listener: () => void): Unsubscribe
}

export interface Network {
  /** False when the system says that there is no network, until something answers all the same. */
  isOnline(): boolean
  /** Something has answered: the system may not know of the network that there is. */
  noteAnswer(): void
}

/** Every operation may throw. */
export interface LoginItem {
  /** `openedAtLogin` tells whether this very start came from the login item. */
  get(): { openAtLogin: boolean; openedAtLogin: boolean }
  set(item: { openAtLogin: boolean }): void
}

export interface Point {
  x: number
  y: number
}

export interface Rectangle extends Point {
  width: number
  height: number
}

export interface Screen {
  cursor(): Promise<Point>
  /** The part of the nearest display that panels and docks leave free. */
  workArea(near: Point): Promise<Rectangle>
}

/** The key that stands for Fn where the keyboard keeps Fn to itself. */
export interface FnKey {
  /** As it is printed on the key. */
  readonly label: string
}
