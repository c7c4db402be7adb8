// A field to write in. It is given the keyboard when it is clicked, and gives it back to the program in front.

import Gdk from 'gi://Gdk?version=3.0'
import Gtk from 'gi://Gtk?version=3.0'
import type { Native } from '../../../gjs/native'
import { restoreTheme } from '../../../gjs/program/theme'
import { setClass, text, withClass } from './parts'
import { roomFor } from './text-size'

const LONGEST = 1000

export interface Keyboard {
  /** That window of the widget gets the keyboard. */
  lend(window: Native): void
  /** The program in front gets the keyboard again. */
  giveBack(): void
}

interface Options {
  placeholder: string
  width: number
  keyboard: Keyboard
  onChange?(comment: string): void
  /** Ctrl+Enter was pressed. */
  onSubmit?(): void
}

export function createComment({ placeholder, width, keyboard, onChange, onSubmit }: Options) {
  const view = new Gtk.TextView({ wrapMode: Gtk.WrapMode.WORD_CHAR, acceptsTab: false })
  view.set_size_request(roomFor(width) - 22, roomFor(36))
  const hint = text(placeholder, 'caption placeholder')
  hint.set_valign(Gtk.Align.START)
  const layers = new Gtk.Overlay()
  layers.add(view)
  layers.add_overlay(hint)
  layers.set_overlay_pass_through(hint, true)
  const field = withClass(new Gtk.Box(), 'field')
  field.add(layers)

  // The field's own menu, with Copy and Paste, looks like the rest of the desktop.
  view.connect('populate-popup', restoreTheme)

  const buffer = view.get_buffer()
  const comment = (): string => buffer.get_text(buffer.get_start_iter(), buffer.get_end_iter(), false).trim()
  buffer.connect('changed', () => {
    hint.set_visible(buffer.get_char_count() === 0)
    if (buffer.get_char_count() > LONGEST) {
      buffer.delete(buffer.get_iter_at_offset(LONGEST), buffer.get_end_iter())
    }
    onChange?.(comment())
  })

  view.connect('button-press-event', () => {
    keyboard.lend(view.get_toplevel())
    view.grab_focus()
    return false
  })
  view.connect('focus-in-event', () => setClass(field, 'writing', true))
  view.connect('focus-out-event', () => {
    setClass(field, 'writing', false)
    view.get_toplevel().set_accept_focus(false)
  })
  view.connect('key-press-event', (_: unknown, event: Native) => {
    const key = event.get_keyval()[1]
    const control = event.get_state()[1] & Gdk.ModifierType.CONTROL_MASK
    if (key === Gdk.KEY_Escape) keyboard.giveBack()
    else if (key === Gdk.KEY_Return && control) onSubmit?.()
    else return false
    return true
  })

  /** For a card that closes while someone writes in it. */
  function release(): void {
    if (view.has_focus) keyboard.giveBack()
  }

  return { field, comment, release }
}
