import GLib from 'gi://GLib'
import Gtk from 'gi://Gtk?version=3.0'
import type { Native } from '../../../gjs/native'
import { column, text, withClass } from './parts'
import { roomFor } from './text-size'

const LONG_TEXT_HEIGHT = 144
const CHARACTERS_A_LINE = 42
const MOST_LINES = 7

/** How wide a line is, counted in letters: a Chinese character takes the room of two. */
const widthOf = (line: string): number =>
  [...line].reduce((sum, character) => sum + (GLib.unichar_iswide(character) ? 2 : 1), 0)

/** A text to read: as tall as it is while it is short, with a scroll bar when it is long. */
export function createExcerpt(width: number) {
  const holder = withClass(column([]), 'excerpt')

  function setText(value: string): void {
    for (const child of holder.get_children()) child.destroy()
    const words = text(value, 'plain', width)
    const lines = value
      .split('\n')
      .reduce((sum, line) => sum + Math.ceil((widthOf(line) + 1) / CHARACTERS_A_LINE), 0)
    if (lines <= MOST_LINES) {
      holder.add(words)
    } else {
      const scroller: Native = new Gtk.ScrolledWindow({ hscrollbarPolicy: Gtk.PolicyType.NEVER })
      scroller.set_min_content_height(roomFor(LONG_TEXT_HEIGHT))
      scroller.add(words)
      holder.add(scroller)
    }
    holder.show_all()
  }

  return { holder, setText }
}
