import GLib from 'gi://GLib'
import Gtk from 'gi://Gtk?version=3.0'

/** Starts GTK without the desktop's theme, which takes 2 MB, for a program that shows nothing in it. */
export function startWithoutTheme(): void {
  const theme: string | null = GLib.getenv('GTK_THEME')
  // An empty style sheet that GTK brings along.
  GLib.setenv('GTK_THEME', 'Default:keys', true)
  Gtk.init(null)
  Gtk.Settings.get_default()
  if (theme === null) GLib.unsetenv('GTK_THEME')
  else GLib.setenv('GTK_THEME', theme, true)
}

/** Brings the desktop's theme back, for something that is to look like the rest of the desktop after all. */
export function restoreTheme(): void {
  Gtk.Settings.get_default().notify('gtk-theme-name')
}
