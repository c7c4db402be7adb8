/*
 * Builds the menu bar from fixed lists of roles and hands it to the platform as a whole each time
 * something changes. The name and the Edit menu's visibility are kept between builds, and nothing
 * is built until a name is set.
 */
import type { MenuRole, Platform } from '../../platform'

type Items = (MenuRole | 'separator')[]

const APP_ITEMS: Items = [
  'about',
  'separator',
  'services',
  'separator',
  'hide',
  'hideOthers',
  'showAll',
  'separator',
  'quit',
]
const EDIT_ITEMS: Items = ['undo', 'redo', 'separator', 'cut', 'copy', 'paste', 'delete', 'selectAll']
const WINDOW_ITEMS: Items = ['minimize', 'zoom', 'close', 'separator', 'front']

/** The application's menu bar, where the desktop has one. Its Edit menu exists only while there is text to edit. */
export function createApplicationMenu({ can, menus }: Pick<Platform, 'can' | 'menus'>) {
  let appName = ''
  let editMenuVisible = false

  function buildApplicationMenu(): void {
    if (!can.applicationMenu || !appName) return
    const edit = editMenuVisible ? [{ label: 'Edit', items: EDIT_ITEMS }] : []
    menus.setApplicationMenu([
      { label: appName, items: APP_ITEMS },
      ...edit,
      { label: 'Window', items: WINDOW_ITEMS },
    ])
  }

  return {
    initApplicationMenu(name: string) {
      appName = name
      // A start begins without the Edit menu, so visibility set before this call does not last.
      editMenuVisible = false
      buildApplicationMenu()
    },
    setEditMenuVisible(visible: boolean) {
      // Repeated reports of the same state must not replace the whole menu bar again.
      if (visible === editMenuVisible) return
      editMenuVisible = visible
      buildApplicationMenu()
    },
  }
}
export type ApplicationMenu = ReturnType<typeof createApplicationMenu>
