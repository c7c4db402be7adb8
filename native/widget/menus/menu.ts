// The menu behind the right mouse button, and the style list with its way to the style editor.

import Gtk from 'gi://Gtk?version=3.0'
import type { Native } from '../../../gjs/native'
import { colors } from '../../../shared/design/tokens'
import type { Snapshot } from '../state/snapshot'
import type { IconName } from '../ui/icons'
import { createIcon } from '../ui/paint'
import { column, item, stretch, text, withClass, withWidth } from '../ui/parts'
import { buildStyleList } from './styles'

const WIDTH = 228

interface Item {
  icon: IconName
  label: string
  mark?: IconName
  run(): void
}

export interface MenuActions {
  toggleMode(): void
  openStyles(): void
  openDictionary(): void
  openSettings(): void
  applyTone(toneId: string): void
}

export function buildMenu(state: Snapshot, actions: MenuActions): Native {
  const pro = state.widgetMode === 'pro'
  const items: Native[] = []
  // Basic can be out of reach, Pro is always offered: choosing it without credits is answered with a way to get some.
  if (!pro || state.everydayAvailable) {
    const mode: Item = {
      icon: 'arrow-left-right',
      label: pro ? 'Switch to Basic' : 'Switch to Pro',
      run: actions.toggleMode,
    }
    if (!pro && state.proModeLocked) mode.mark = 'lock'
    items.push(buildItem(mode), rule())
  }
  items.push(
    buildItem({ icon: 'palette', label: 'Styles', run: actions.openStyles }),
    buildItem({ icon: 'book-open', label: 'Dictionary', run: actions.openDictionary }),
    buildItem({ icon: 'settings', label: 'Settings', run: actions.openSettings }),
  )
  return withWidth(column(items, 1), WIDTH)
}

export function buildStylesMenu(state: Snapshot, actions: MenuActions): Native {
  return withWidth(
    column(
      [
        buildStyleList({
          options: state.toneOptions,
          activeId: state.activeToneId,
          width: WIDTH,
          onPick: actions.applyTone,
        }),
        rule(),
        buildItem({ icon: 'palette', label: 'All styles', run: actions.openStyles }),
      ],
      1,
    ),
    WIDTH,
  )
}

const rule = (): Native => withClass(new Gtk.Box(), 'rule')

function buildItem({ icon, label, mark, run }: Item): Native {
  const parts = [createIcon(icon, { size: 16, color: colors.inkSoft }), stretch(text(label, 'name'))]
  if (mark) parts.push(createIcon(mark, { size: 14, color: colors.inkSoft }))
  return item(label, parts, run)
}
