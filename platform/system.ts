import type { Unsubscribe } from './unsubscribe'

export type PermissionState = 'granted' | 'denied' | 'restricted' | 'not-determined' | 'unknown'
export type PermissionKind = 'microphone' | 'accessibility' | 'speech'

export interface Permissions {
  /** Answers at once, from what is known now. */
  microphone(): PermissionState
  /** Shows the system's prompt where it has one; read the status again afterwards. */
  askForMicrophone(): Promise<boolean>
  /** Whether other programs' text can be reached. Answers at once and never prompts. */
  isTrustedForAccessibility(): boolean
  /** Opens the system's settings where this permission is granted; false where there are none. */
  openSettings(kind: PermissionKind): boolean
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
  /** False only when the system is sure that there is no network. */
  isOnline(): boolean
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
