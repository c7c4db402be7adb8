import Indicator from 'gi://AyatanaAppIndicator3?version=0.1'
import Gtk from 'gi://Gtk?version=3.0'
import { restoreTheme } from '../../../gjs/program/theme'
import type { Link } from '../../hosted/link'
import type { DesktopEvents } from '../../hosted/protocol'

/** The icon in the desktop's status area. */
export function createTray(core: Link<DesktopEvents>) {
  let indicator: { set_status(status: unknown): void } | null = null

  function remove(): void {
    indicator?.set_status(Indicator.IndicatorStatus.PASSIVE)
    indicator = null
  }

  return {
    remove,
    /** A null in the menu is a separator. */
    show(icon: string, tooltip: string, items: (string | null)[]): void {
      remove()
      const menu = new Gtk.Menu()
      items.forEach((label, index) => {
        const item = label === null ? new Gtk.SeparatorMenuItem() : new Gtk.MenuItem({ label })
        item.connect('activate', () => core.tell('trayItem', index))
        menu.append(item)
      })
      menu.show_all()
      // Some desktops leave it to this program to draw the menu. Nobody has clicked when it is first shown: that is how
      // the indicator gets to know its entries.
      menu.connect('show', () => Gtk.get_current_event() && restoreTheme())

      const shown = Indicator.Indicator.new('wembrix', icon, Indicator.IndicatorCategory.APPLICATION_STATUS)
      shown.set_icon_full(icon, tooltip)
      shown.set_title(tooltip)
      shown.set_menu(menu)
      shown.set_status(Indicator.IndicatorStatus.ACTIVE)
      indicator = shown
    },
  }
}
