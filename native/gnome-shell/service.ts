// Tells the application's programs what they can't see on Wayland. It watches nothing while none of them runs.

import Gio from 'gi://Gio'
import GLib from 'gi://GLib'
import * as Main from 'resource:///org/gnome/shell/ui/main.js'
import { SHELL, SHELL_INTERFACE, SHELL_PATH } from '../../gjs/gnome/protocol'
import type { Native } from '../../gjs/native'
import { createCombinations } from './combinations'
import { watchHands } from './hands'
import { createKeyboard } from './keyboard'
import { classOf, focus, isNative, numberOf, watchFront } from './window'

/** Passwords, numbers like them, and terminals, as programs call to the input method what is typed there. */
const SECRETS = [8, 9, 10]
const mayBeSecret = (): boolean => SECRETS.includes(Main.inputMethod._purpose)

export function startService(): () => void {
  const bus = Gio.DBus.session
  const keyboard = createKeyboard()
  const combinations = createCombinations((combination) => tell('Combination', '(s)', combination))
  /** The programs that want to know, by their names on the bus, with the numbers under which the bus watches them. */
  const followers = new Map<string, number>()
  /** What each of them has taken. */
  const takers = new Map<string, string>()
  let front: Native | null = null
  let endings: (() => void)[] = []

  function tell(signal: string, types: string, ...values: unknown[]): void {
    service.emit_signal(signal, new GLib.Variant(types, values))
  }

  function tellFront(): void {
    const types = '(uuss(iiii)(ii))'
    if (!isNative(front)) return tell('Window', types, 0, 0, '', '', [0, 0, 0, 0], [0, 0])
    const { x, y, width, height } = front.get_frame_rect()
    const whole = front.get_buffer_rect()
    const facts = [numberOf(front), front.get_pid(), classOf(front), front.get_title() ?? '']
    tell('Window', types, ...facts, [x, y, width, height], [x - whole.x, y - whole.y])
  }

  function watch(talkKey: number): void {
    const endOfFront = watchFront((window) => {
      front = window
      tellFront()
    })
    const endOfHands = watchHands(
      {
        onKey: (code, pressed) => tell('Key', '(ub)', code, pressed),
        // X11 tells more of what is done in its windows.
        onDone: ({ did, selector }, endsWord) =>
          isNative(front) && tell('Done', '(ssb)', did, selector, endsWord && !mayBeSecret()),
        onButton(button, pressed, { x, y, time, isShifted, window }) {
          const place = [Math.round(x), Math.round(y)]
          const values = [button, pressed, time, isShifted, place, numberOf(window), window?.get_pid() ?? 0]
          tell('Button', '(ubub(ii)uu)', ...values)
        },
      },
      { talkKey, isOwn: keyboard.isOwn, isTaken: ({ chord }) => combinations.has(chord) },
    )
    endings = [endOfFront, endOfHands]
  }

  function rest(): void {
    for (const end of endings) end()
    endings = []
  }

  function leave(follower: string): void {
    const watched = followers.get(follower)
    if (watched === undefined) return
    Gio.bus_unwatch_name(watched)
    followers.delete(follower)
    for (const [combination, taker] of takers) if (taker === follower) release(combination)
    if (followers.size === 0) rest()
  }

  function release(combination: string): void {
    takers.delete(combination)
    combinations.release(combination)
  }

  const service = Gio.DBusExportedObject.wrapJSObject(SHELL_INTERFACE, {
    FollowAsync([talkKey]: [number], call: Native) {
      const follower: string = call.get_sender()
      if (!followers.has(follower)) {
        const onGone = () => leave(follower)
        followers.set(follower, Gio.bus_watch_name(Gio.BusType.SESSION, follower, 0, null, onGone))
      }
      if (endings.length === 0) watch(talkKey)
      else tellFront()
      const windows: Native[] = global.get_window_actors()
      const newest = Math.max(0, ...windows.map(({ meta_window }) => meta_window.get_stable_sequence()))
      call.return_value(new GLib.Variant('(u)', [newest]))
    },
    Press: (window: number, shortcut: string, keys: number[]) =>
      window > 0 && window === numberOf(front) && keyboard.press(shortcut, keys),
    GrabAsync([combination]: [string], call: Native) {
      const isFree = followers.has(call.get_sender()) && combinations.grab(combination)
      if (isFree) takers.set(combination, call.get_sender())
      call.return_value(new GLib.Variant('(b)', [isFree]))
    },
    Release: release,
    Focus: focus,
  })
  service.export(bus, SHELL_PATH)
  const name = Gio.bus_own_name_on_connection(bus, SHELL, 0, null, null)

  return () => {
    Gio.bus_unown_name(name)
    for (const follower of [...followers.keys()]) leave(follower)
    combinations.close()
    service.unexport()
  }
}
