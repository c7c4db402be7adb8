// Sees what the hands do in all programs, and takes nothing away from them. The shell lets its extensions wait for the next
// sign of the user, and calls them while it handles the event itself.

import Clutter from 'gi://Clutter'
import Meta from 'gi://Meta'
import { type Deed, deedOf, type Press } from '../../gjs/hands/presses'
import type { Native } from '../../gjs/native'
import { createTokenOf } from '../../shared/hotkeys/codes'
import { pressOf } from './press'

const { EventFlags, EventType, ModifierType, PickMode } = Clutter
const LEFT_BUTTON = 1
const WHEEL = 4

interface Place {
  x: number
  y: number
}

export interface Watcher {
  /** The number of a key that people may talk with, by X11's counting; of any other one how many were held before it. */
  onKey(code: number, pressed: boolean): void
  /** What such another key may have done in the program in front. */
  onDone(deed: Deed, endsWord: boolean): void
  onButton(button: number, pressed: boolean, event: ButtonEvent): void
}

interface ButtonEvent extends Place {
  time: number
  isShifted: boolean
  /** The window that lies there; null on the shell itself. */
  window: Native | null
}

interface HandsOptions {
  talkKey: number
  /** Whether this very event comes from this extension. */
  isOwn(code: number, pressed: boolean): boolean
  /** Whether it is a combination that no program gets. */
  isTaken(press: Press): boolean
}

/** Gives a function that ends it. */
export function watchHands(watcher: Watcher, { talkKey, isOwn, isTaken }: HandsOptions): () => void {
  const monitor = global.backend.get_core_idle_monitor()
  const tokenOf = createTokenOf(talkKey)
  const others: (number | undefined)[] = []
  let isWheeling = false

  function onKey(event: Native, pressed: boolean): void {
    const code: number = event.get_key_code()
    if (isOwn(code, pressed)) return
    const press = pressOf({
      code,
      symbol: event.get_key_symbol(),
      character: event.get_key_unicode() ?? '',
      modifiers: event.get_state(),
    })
    // Whoever says that they talk with a letter hears no more of it than of the others.
    if (tokenOf(code) !== null && !press?.character) return watcher.onKey(code, pressed)
    const held = others.indexOf(code)
    const at = held >= 0 ? held : [...others, undefined].indexOf(undefined)
    others[at] = pressed ? code : undefined
    watcher.onKey(at + 1, pressed)
    if (pressed && press && !isTaken(press)) watcher.onDone(deedOf(press), press.character === ' ')
  }

  function onButton(event: Native, button: number, pressed: boolean): void {
    const [x, y]: [number, number] = event.get_coords()
    const isShifted = (event.get_state() & ModifierType.SHIFT_MASK) !== 0
    const window = windowAt({ x, y })
    watcher.onButton(button, pressed, { x, y, time: event.get_time(), isShifted, window })
  }

  function onWheel(event: Native): void {
    // It turns in a hundred small steps.
    if (isWheeling) return
    isWheeling = true
    const [x, y]: [number, number] = event.get_coords()
    for (const pressed of [true, false])
      watcher.onButton(WHEEL, pressed, { x, y, time: event.get_time(), isShifted: false, window: null })
  }

  function onEvent(event: Native): void {
    const type = event.type()
    if (type === EventType.SCROLL) return onWheel(event)
    // A key that is held repeats itself.
    if (type === EventType.MOTION || event.get_flags() & EventFlags.FLAG_REPEATED) return
    isWheeling = false
    if (type === EventType.KEY_PRESS) onKey(event, true)
    else if (type === EventType.KEY_RELEASE) onKey(event, false)
    else if (type === EventType.BUTTON_PRESS) onButton(event, event.get_button(), true)
    else if (type === EventType.BUTTON_RELEASE) onButton(event, event.get_button(), false)
    // A finger on the screen does what that button does.
    else if (type === EventType.TOUCH_BEGIN) onButton(event, LEFT_BUTTON, true)
    else if (type === EventType.TOUCH_END) onButton(event, LEFT_BUTTON, false)
  }

  let watch = 0
  function waitForNext(): void {
    watch = monitor.add_user_active_watch(() => {
      // Waits on first: one that can't be handled must not be the last.
      waitForNext()
      const event = Clutter.get_current_event()
      if (event) onEvent(event)
    })
  }
  waitForNext()
  return () => monitor.remove_watch(watch)
}

function windowAt({ x, y }: Place): Native | null {
  let actor = global.stage.get_actor_at_pos(PickMode.REACTIVE, x, y)
  while (actor && !(actor instanceof Meta.WindowActor)) actor = actor.get_parent()
  return actor?.meta_window ?? null
}
