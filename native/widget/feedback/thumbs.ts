// Was the text right? And if not, what was wrong with it?

import Gtk from 'gi://Gtk?version=3.0'
import type { Native } from '../../../gjs/native'
import { colors } from '../../../shared/design/tokens'
import { FEEDBACK_REASONS } from '../../../shared/feedback/reasons'
import { button, column, row, setClass, text, withClass } from '../ui/parts'

const REASONS_IN_A_ROW = 3

export interface Verdict {
  isAccurate: boolean
  issues: string[]
}

/** Tells every change: the core waits for the last one before it passes anything on. */
export function createThumbs({ onVerdict }: { onVerdict(verdict: Verdict): void }) {
  const picked = new Set<string>()
  const thumb = (icon: 'thumbs-up' | 'thumbs-down', name: string, isAccurate: boolean) =>
    button({
      icon,
      name,
      look: 'round',
      size: 16,
      color: colors.inkSoft,
      onClick() {
        setClass(up, 'chosen', isAccurate)
        setClass(down, 'chosen', !isAccurate)
        reasons.set_visible(!isAccurate)
        if (isAccurate) picked.clear()
        onVerdict({ isAccurate, issues: [...picked] })
      },
    })
  const up = thumb('thumbs-up', 'The text is right', true)
  const down = thumb('thumbs-down', 'The text is wrong', false)

  const chips = FEEDBACK_REASONS.map(({ slug, label }) => {
    const chip = withClass(new Gtk.Button({ label, canFocus: false }), 'chip')
    chip.connect('clicked', () => {
      if (!picked.delete(slug)) picked.add(slug)
      setClass(chip, 'chosen', picked.has(slug))
      onVerdict({ isAccurate: false, issues: [...picked] })
    })
    return chip
  })
  const rows: Native[] = []
  for (let from = 0; from < chips.length; from += REASONS_IN_A_ROW) {
    rows.push(row(chips.slice(from, from + REASONS_IN_A_ROW), 6))
  }
  const reasons = column([text('What went wrong?', 'caption'), ...rows], 6)
  reasons.show_all()
  reasons.set_no_show_all(true)
  reasons.hide()

  return { buttons: row([up, down], 2), reasons }
}
