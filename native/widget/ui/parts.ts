// The pieces that cards, menus and banners are made of.

import Gtk from 'gi://Gtk?version=3.0'
import Pango from 'gi://Pango?version=1.0'
import type { Native } from '../../../gjs/native'
import { colors } from '../../../shared/design/tokens'
import type { IconName } from './icons'
import { createIcon } from './paint'
import { roomFor } from './text-size'

export function column(children: Native[], spacing = 0): Native {
  return box(Gtk.Orientation.VERTICAL, children, spacing)
}

export function row(children: Native[], spacing = 0): Native {
  return box(Gtk.Orientation.HORIZONTAL, children, spacing)
}

function box(orientation: number, children: Native[], spacing: number): Native {
  const container = new Gtk.Box({ orientation, spacing })
  for (const child of children) container.pack_start(child, false, true, 0)
  return container
}

/** Lets a part take the room that the others of its row leave; without a part it is just that room. */
export function stretch(child: Native = new Gtk.Box()): Native {
  child.set_hexpand(true)
  return child
}

export function withClass(widget: Native, ...names: string[]): Native {
  for (const name of names) widget.get_style_context().add_class(name)
  return widget
}

export function setClass(widget: Native, name: string, on: boolean): void {
  const context = widget.get_style_context()
  if (on) context.add_class(name)
  else context.remove_class(name)
}

/** Gives a widget a width that grows with the desktop's letters. */
export function withWidth(widget: Native, width: number): Native {
  widget.set_size_request(roomFor(width), -1)
  return widget
}

export function text(value: string, look: string, width?: number): Native {
  const label = new Gtk.Label({
    label: value,
    xalign: 0,
    wrap: width !== undefined,
    // An address without a blank would make its card wider than the screen.
    wrapMode: Pango.WrapMode.WORD_CHAR,
  })
  if (width !== undefined) {
    // A label that wraps asks for its natural width; these two hold it to the card's.
    withWidth(label, width)
    label.set_max_width_chars(1)
  }
  return withClass(label, ...look.split(' '))
}

/** A text that is as wide as it needs to be, up to that many characters. */
export function note(value: string, look: string, characters: number): Native {
  const label = text(value, look)
  label.set_line_wrap(true)
  label.set_max_width_chars(characters)
  return label
}

interface ButtonOptions {
  icon?: IconName
  label?: string
  look: string
  color?: string
  size?: number
  /** What a screen reader says, and what shows when the mouse rests on it. */
  name?: string
  onClick(): void
}

export function button({ icon, label, look, color, size = 16, name, onClick }: ButtonOptions): Native {
  const parts = []
  if (icon) parts.push(createIcon(icon, { size, color: color ?? colors.inkSoft }))
  if (label) parts.push(new Gtk.Label({ label }))
  const widget = new Gtk.Button({ canFocus: false, halign: Gtk.Align.START, valign: Gtk.Align.CENTER })
  const content = row(parts, 6)
  content.set_halign(Gtk.Align.CENTER)
  widget.add(content)
  widget.connect('clicked', onClick)
  const spoken = name ?? label
  if (spoken) widget.get_accessible().set_name(spoken)
  return withClass(widget, ...look.split(' '))
}

/** A line of a menu or a list that can be picked, with its name for screen readers. */
export function item(name: string, parts: Native[], onPick: () => void): Native {
  const widget = withClass(new Gtk.Button({ canFocus: false }), 'item')
  widget.add(row(parts, 10))
  widget.get_accessible().set_name(name)
  widget.connect('clicked', onPick)
  return widget
}

export const closeButton = (onClick: () => void, color: string = colors.inkSoft): Native =>
  button({ icon: 'x', look: 'round', name: 'Close', size: 14, color, onClick })

export function badge(icon: IconName, tint: string, color: string): Native {
  const holder = new Gtk.Box({ halign: Gtk.Align.START, valign: Gtk.Align.START })
  holder.pack_start(createIcon(icon, { size: 18, color }), true, true, 0)
  return withClass(holder, 'badge', ...tint.split(' ').filter(Boolean))
}
