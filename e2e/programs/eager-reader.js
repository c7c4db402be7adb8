// A text editor that reads at once whatever is copied, and answers nobody until it has it, as Kate does.

import GLib from 'gi://GLib'
import Gtk from 'gi://Gtk?version=3.0'

// A program for itself, in which nothing has been copied yet.
GLib.set_prgname('eager')
Gtk.init(null)
const window = new Gtk.Window({ title: 'Eager', defaultWidth: 400, defaultHeight: 200 })
window.add(new Gtk.TextView())
window.connect('destroy', Gtk.main_quit)
const clipboard = Gtk.Clipboard.get('CLIPBOARD')
// What is put back afterwards is no news.
const watch = clipboard.connect('owner-change', () => {
  clipboard.disconnect(watch)
  GLib.spawn_command_line_sync('timeout 2 xclip -selection clipboard -o')
})
window.show_all()
Gtk.main()
