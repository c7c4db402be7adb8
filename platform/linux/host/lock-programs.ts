// Some programs lock the screen and tell nobody, such as i3lock. They are known by what they do: past the window
// manager, they put a window over everything, and keep the keyboard to themselves.

import { clearUpAfter } from '../../../gjs/program/memory'
import { connectToXServer } from '../../../gjs/x11/server'

const CHANGE_WINDOW = 2
const DESCRIBE_WINDOW = 3
const MEASURE_WINDOW = 14
const LIST_WINDOWS = 15
const TAKE_KEYBOARD = 31
const GIVE_KEYBOARD_BACK = 32
const EVENTS_TO_HEAR = 1 << 11
const WINDOWS_COME_AND_GO = 1 << 19
const ASYNCHRONOUS = 1 | (1 << 8)
const IS_TAKEN = 1
const IS_SEEN = 2
const DESTROYED = 17
const HIDDEN = 18
const SHOWN = 19

/** Some leave a line free at the edges. */
const EDGE = 2
/** Windows come, move and go by the dozen: they are looked at together. */
const PAUSE_MS = 250
/** A menu that fills the screen, or a hand that cuts out a picture of it, is over sooner; a lock tries for longer. */
const LOOK_MS = 1000

/** Calls back at each change, and at once if the screen is locked already. */
export function watchLockPrograms(onChange: (isLocked: boolean) => void): void {
  const news = connectToXServer()
  // An answer could not be told from the news that come before it.
  const { root, request, readAnswer } = connectToXServer()
  const covers = new Set<number>()
  let looking: number | undefined

  function coversAll(window: number): boolean {
    const [place, screen] = [window, root].map((measured) => {
      request(MEASURE_WINDOW, 0, measured)
      const answer = readAnswer()
      const [x, y] = [answer.getInt16(12, true), answer.getInt16(14, true)]
      return { x, y, right: x + answer.getUint16(16, true), bottom: y + answer.getUint16(18, true) }
    })
    const isAtStart = place!.x <= EDGE && place!.y <= EDGE
    return isAtStart && place!.right >= screen!.right - EDGE && place!.bottom >= screen!.bottom - EDGE
  }

  function noteWindow(window: number): void {
    try {
      request(DESCRIBE_WINDOW, 0, window)
      const answer = readAnswer()
      const isPastManager = answer.getUint8(27) === 1
      if (isPastManager && answer.getUint8(26) === IS_SEEN && coversAll(window)) covers.add(window)
    } catch {
      // It has closed meanwhile.
    }
  }

  /** Tries to take the keyboard, since nothing tells who has it. If that works, it is given back at once. */
  function isKeyboardTaken(): boolean {
    request(TAKE_KEYBOARD, 1, root, 0, ASYNCHRONOUS)
    const isTaken = readAnswer().getUint8(1) === IS_TAKEN
    if (!isTaken) request(GIVE_KEYBOARD_BACK, 0, 0)
    return isTaken
  }

  function look(): void {
    clearTimeout(looking)
    const isLocked = covers.size > 0 && isKeyboardTaken()
    onChange(isLocked)
    // Window managers have such a window, too: then only the keyboard tells when the screen is open again.
    if (isLocked) looking = setTimeout(look, LOOK_MS)
  }

  function readNews(hasMore: () => boolean): void {
    const before = covers.size
    while (hasMore()) {
      const event = news.read(32)
      clearUpAfter(1000)
      const window = event.getUint32(8, true)
      const kind = event.getUint8(0)
      if (kind === HIDDEN || kind === DESTROYED) covers.delete(window)
      else if (kind === SHOWN && event.getUint8(12) === 1) noteWindow(window)
    }
    if (covers.size < before) look()
    else if (covers.size > before) looking = setTimeout(look, LOOK_MS)
    setTimeout(() => news.listen(readNews), PAUSE_MS)
  }

  news.request(CHANGE_WINDOW, 0, news.root, EVENTS_TO_HEAR, WINDOWS_COME_AND_GO)
  news.listen(readNews)
  request(LIST_WINDOWS, 0, root)
  const list = readAnswer()
  for (let at = 32; at < list.byteLength; at += 4) noteWindow(list.getUint32(at, true))
  if (covers.size > 0) look()
}
