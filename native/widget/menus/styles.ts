// The list of writing styles.

import Gtk from 'gi://Gtk?version=3.0'
import Pango from 'gi://Pango?version=1.0'
import type { Native } from '../../../gjs/native'
import { colors } from '../../../shared/design/tokens'
import type { ToneOption } from '../state/snapshot'
import { createIcon } from '../ui/paint'
import { column, item, setClass, stretch, text, withWidth } from '../ui/parts'

const TALLEST = 300

interface StyleListOptions {
  options: ToneOption[]
  activeId: string | null
  width: number
  tallest?: number
  onPick(toneId: string): void
}

/**
 * Builds a clickable line per option, in the order given. The check mark and the 'active' class
 * are set here once, so another choice needs a new list: the ready card throws the old one away on
 * each update.
 */
export function buildStyleList({
  options,
  activeId,
  width,
  tallest = TALLEST,
  onPick,
}: StyleListOptions): Native {
  const items = options.map((option) => {
    const name = text(option.label, 'name')
    name.set_ellipsize(Pango.EllipsizeMode.END)
    const words = [name]
    if (option.description) {
      const description = text(option.description.replace(/\s+/g, ' '), 'caption')
      description.set_ellipsize(Pango.EllipsizeMode.END)
      // Caps the width that the ellipsized label asks for, so that a long description doesn't
      // widen the list.
      description.set_max_width_chars(1)
      words.push(description)
    }
    const active = option.id === activeId
    const parts = [stretch(column(words))]
    if (active) parts.push(createIcon('check', { size: 16, color: colors.accentStrong, stroke: 2.5 }))
    const line = item(option.label, parts, () => onPick(option.id))
    setClass(line, 'active', active)
    return line
  })
  const list = withWidth(new Gtk.ScrolledWindow({ hscrollbarPolicy: Gtk.PolicyType.NEVER }), width)
  // Lets a short list be as tall as its lines; a longer one stops growing at tallest and scrolls.
  list.set_propagate_natural_height(true)
  // In pixels as they are: a screen has no more room where its letters are larger.
  list.set_max_content_height(tallest)
  list.add(column(items, 1))
  return list
}
