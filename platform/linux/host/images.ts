import GdkPixbuf from 'gi://GdkPixbuf?version=2.0'
import Gio from 'gi://Gio'
import GLib from 'gi://GLib'
import Gtk from 'gi://Gtk?version=3.0'
import type { Native } from '../../../gjs/native'

function dataUrl(pixbuf: Native): string {
  const [, png] = pixbuf.save_to_bufferv('png', [], [])
  return `data:image/png;base64,${GLib.base64_encode(png)}`
}

/** A picture of any kind that the system can read, scaled to fit a square. */
export function imageFile(file: string, size: number): string | null {
  try {
    return dataUrl(GdkPixbuf.Pixbuf.new_from_file_at_size(file, size, size))
  } catch {
    return null
  }
}

/** An icon by the description that the desktop gives of it. */
export function drawIcon(icon: Native, size: number): string | null {
  if (!icon) return null
  try {
    const found = Gtk.IconTheme.get_default().lookup_by_gicon(icon, size, Gtk.IconLookupFlags.FORCE_SIZE)
    return found ? dataUrl(found.load_icon()) : null
  } catch {
    return null
  }
}

export function fileIcon(file: string, size: number): string | null {
  try {
    const query = Gio.File.new_for_path(file).query_info('standard::icon', Gio.FileQueryInfoFlags.NONE, null)
    return drawIcon(query.get_icon(), size)
  } catch {
    return null
  }
}
