// Some programs lock the screen and tell nobody, such as i3lock. They are known by their name, and show a window past the
// window manager for as long as the screen is locked. What else fills the screen and keeps the keyboard is no lock: people
// talk in games and on other computers' desktops, too.

import GLib from 'gi://GLib'
import { clearUpAfter } from '../../../gjs/program/memory'
import { processOf } from '../../../gjs/x11/process'
import { connectToXServer } from '../../../gjs/x11/server'

const LOCK_PROGRAM = /^xscreensaver|(?<![bc])lock$/

const CHANGE_WINDOW = 2
const DESCRIBE_WINDOW = 3
const LIST_WINDOWS = 15
const EVENTS_TO_HEAR = 1 << 11
const WINDOWS_COME_AND_GO = 1 << 19
const IS_SEEN = 2
const DESTROYED = 17
const HIDDEN = 18
const SHOWN = 19

/** Windows come, move and go by the dozen: they are looked at together. */
const PAUSE_MS = 250

/** Few of these programs name themselves at their window. */
const programOf = (window: number): string =>
  new TextDecoder().decode(GLib.file_get_contents(`/proc/${processOf(window)}/comm`)[1]).trim()

/** Calls back at each change, and at once if the screen is locked already. */
export function watchLockPrograms(onChange: (isLocked: boolean) => void): void {
  const news = connectToXServer()
  // An answer could not be told from the news that come before it.
  const { root, request, readAnswer } = connectToXServer()
  const locks = new Set<number>()

  function noteWindow(window: number): void {
    try {
      request(DESCRIBE_WINDOW, 0, window)
      const answer = readAnswer()
      const isPastManager = answer.getUint8(27) === 1
      const isSeen = answer.getUint8(26) === IS_SEEN
      if (isPastManager && isSeen && LOCK_PROGRAM.test(programOf(window))) locks.add(window)
    } catch {
      // It has closed meanwhile, or belongs to a program on another computer.
    }
  }

  function readNews(hasMore: () => boolean): void {
    while (hasMore()) {
      const event = news.read(32)
      clearUpAfter(1000)
      const window = event.getUint32(8, true)
      const kind = event.getUint8(0)
      if (kind === HIDDEN || kind === DESTROYED) locks.delete(window)
      else if (kind === SHOWN && event.getUint8(12) === 1) noteWindow(window)
    }
    onChange(locks.size > 0)
    setTimeout(() => news.listen(readNews), PAUSE_MS)
  }

  news.request(CHANGE_WINDOW, 0, news.root, EVENTS_TO_HEAR, WINDOWS_COME_AND_GO)
  news.listen(readNews)
  request(LIST_WINDOWS, 0, root)
  const list = readAnswer()
  for (let at = 32; at < list.byteLength; at += 4) noteWindow(list.getUint32(at, true))
  onChange(locks.size > 0)
}
