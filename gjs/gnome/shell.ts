// The desktop's shell on Wayland, where it runs our extension. It tells of each change, and is never waited for: while a key
// is pressed it waits for those who watch the keys by way of assistive programs, and we are one of them.

import Gio from 'gi://Gio'
import GLib from 'gi://GLib'
import { fnKeycodeOf } from '../../shared/hotkeys/fn-key'
import type { Deed } from '../hands/presses'
import type { Native } from '../native'
import { clearUpAfter } from '../program/memory'
import { SHELL, SHELL_PATH, type Shortcut } from './protocol'

export interface Place {
  x: number
  y: number
  width: number
  height: number
}

export interface NativeWindow {
  id: number
  pid: number
  windowClass: string
  title: string
  place: Place
  /** How far it reaches beyond the corner of its place. */
  shadow: { x: number; y: number }
}

export interface Button {
  button: number
  pressed: boolean
  time: number
  isShifted: boolean
  x: number
  y: number
  /** The native window that lies there, by its number; 0 for a menu, and for all that is none. */
  window: number
  /** The process that shows what lies there; 0 for the shell itself. */
  pid: number
}

interface Listener {
  /** Keys that nobody can talk with are told by small numbers, which are given again and again. */
  onKey?(code: number, pressed: boolean): void
  /** What another key may have done in a native window. */
  onDone?(deed: Deed, endsWord: boolean): void
  onButton?(button: Button): void
  onCombination?(combination: string): void
  onThere?(): void
}

export const isOnWayland = GLib.getenv('WAYLAND_DISPLAY') !== null

const ANSWER_MS = 300
/** Bytes that handling one leaves behind, until they are cleared up. */
const WASTE_OF_A_SIGNAL = 2000

const listeners: Listener[] = []
const down = new Set<number>()
let isThere = false
let front: NativeWindow | null = null
let newest = 0
let clickedAt: Pick<Button, 'x' | 'y'> | null = null

function call(method: string, argument: Native, onAnswer: (...values: never[]) => void = () => {}): void {
  if (!isThere) return
  const { NO_AUTO_START } = Gio.DBusCallFlags
  Gio.DBus.session.call(
    SHELL,
    SHELL_PATH,
    SHELL,
    method,
    argument,
    null,
    NO_AUTO_START,
    -1,
    null,
    (bus: Native, result: Native) => {
      try {
        onAnswer(...(bus.call_finish(result).recursiveUnpack() as never[]))
      } catch {
        // It has just gone.
      }
    },
  )
}

const onSignal: Record<string, (...values: never[]) => void> = {
  Window(id: number, pid: number, windowClass: string, title: string, place: number[], shadow: number[]) {
    const [x, y, width, height] = place as [number, number, number, number]
    const [beyondX, beyondY] = shadow as [number, number]
    front = id
      ? {
          ...{ id, pid, title, windowClass: windowClass.toLowerCase() },
          place: { x, y, width, height },
          shadow: { x: beyondX, y: beyondY },
        }
      : null
  },
  Key(code: number, pressed: boolean) {
    if (pressed) down.add(code)
    else down.delete(code)
    for (const { onKey } of listeners) onKey?.(code, pressed)
  },
  Done(did: Deed['did'], selector: Deed['selector'], endsWord: boolean) {
    for (const { onDone } of listeners) onDone?.({ did, selector }, endsWord)
  },
  Button(
    button: number,
    pressed: boolean,
    time: number,
    isShifted: boolean,
    [x, y]: [number, number],
    window: number,
    pid: number,
  ) {
    clickedAt = { x, y }
    for (const { onButton } of listeners) onButton?.({ button, pressed, time, isShifted, x, y, window, pid })
  },
  Combination(combination: string) {
    for (const { onCombination } of listeners) onCombination?.(combination)
  },
}

function connect(): void {
  Gio.DBus.session.signal_subscribe(
    SHELL,
    SHELL,
    null,
    SHELL_PATH,
    null,
    0,
    (_c: unknown, _s: unknown, _p: unknown, _i: unknown, signal: string, values: Native) => {
      clearUpAfter(WASTE_OF_A_SIGNAL)
      onSignal[signal]?.(...(values.recursiveUnpack() as never[]))
    },
  )
  // It goes with each lock of the screen, and comes back.
  Gio.bus_watch_name(Gio.BusType.SESSION, SHELL, 0, onThere, onGone)
}

function onThere(): void {
  isThere = true
  const talkKey = fnKeycodeOf(GLib.getenv('WEMBRIX_FN_KEYCODE'))
  call('Follow', new GLib.Variant('(u)', [talkKey]), (number: number) => {
    newest = number
  })
  for (const listener of listeners) listener.onThere?.()
}

function onGone(): void {
  isThere = false
  front = null
  // Nobody will tell that they are let go.
  for (const code of [...down]) onSignal.Key!(code as never, false as never)
}

/** On every other desktop it is never there. */
export const isShellThere = (): boolean => isThere

/** The window in front, where it is none of X11's. */
export const nativeWindow = (): NativeWindow | null => front

/** Whether this native window was there before anybody watched. */
export const isOlder = (window: number): boolean => window <= newest

/** Where the mouse was pressed or let go last. X11 doesn't follow it over native windows. */
export const lastClick = (): Pick<Button, 'x' | 'y'> | null => clickedAt

/** What is held now, as `onKey` tells it. */
export const heldKeys = (): number[] => [...down]

export const watchShell = (listener: Listener): void => void listeners.push(listener)

/** Presses it in this window, with the key that its letter has in the layout in use. False when another one is in front. */
export const pressInShell = (window: number, shortcut: Shortcut, keys: number[]): Promise<boolean> =>
  new Promise((resolve) => {
    call('Press', new GLib.Variant('(usau)', [window, shortcut, keys]), resolve)
    // Without an answer it may have been pressed: whoever waits for its effect will see.
    setTimeout(() => resolve(true), ANSWER_MS)
  })

/** Takes a combination ("Ctrl+Shift+space") from all programs, for as long as the shell runs. */
export const grabInShell = (combination: string): void => call('Grab', new GLib.Variant('(s)', [combination]))
export const releaseInShell = (combination: string): void =>
  call('Release', new GLib.Variant('(s)', [combination]))
export const focusInShell = (window: number): void => call('Focus', new GLib.Variant('(u)', [window]))

if (isOnWayland) connect()
