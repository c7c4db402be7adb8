// Notices when text is selected in another program, without asking anyone in between: X tells when the primary
// selection gets a new owner.

import Gdk from 'gi://Gdk?version=3.0'
import Gtk from 'gi://Gtk?version=3.0'

/** A selection that still grows announces itself again and again. */
const SETTLE_MS = 180

export function watchSelections(onSelected: () => void): void {
  const root = Gdk.get_default_root_window()
  const pointer = Gdk.Display.get_default().get_default_seat().get_pointer()
  let settling: number | undefined

  function settle(): void {
    clearTimeout(settling)
    settling = setTimeout(() => {
      const buttons: number = root.get_device_position(pointer)[3]
      if (buttons & Gdk.ModifierType.BUTTON1_MASK) settle()
      else onSelected()
    }, SETTLE_MS)
  }
  Gtk.Clipboard.get(Gdk.atom_intern('PRIMARY', false)).connect('owner-change', settle)
}
