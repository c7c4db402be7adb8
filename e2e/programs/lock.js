// Runs under gjs: a screen that is locked for as long as this program runs, in one of the ways that there are.
//   desktop    a desktop's own lock, which goes without a word
//   session    the system is told
//   program    nobody is told, but the program has the name of a lock
// Or a screen that only looks so:
//   game       a window covers everything, and keeps the keyboard

import Gdk from 'gi://Gdk?version=3.0'
import Gio from 'gi://Gio'
import GLib from 'gi://GLib'
import Gtk from 'gi://Gtk?version=3.0'

const SESSION = 'org.freedesktop.login1.Session'
const SAVER = 'org.gnome.ScreenSaver'
const own = (name, then) => Gio.bus_own_name(Gio.BusType.SESSION, name, 0, null, then, null)

function cover() {
  const window = new Gtk.Window({ type: Gtk.WindowType.POPUP })
  const { width, height } = Gdk.Display.get_default().get_monitor(0).get_geometry()
  window.set_default_size(width, height)
  window.show()
  const seat = Gdk.Display.get_default().get_default_seat()
  seat.grab(window.get_window(), Gdk.SeatCapabilities.KEYBOARD, false, null, null, null)
}

const ways = {
  game: cover,
  desktop() {
    const face = `<node><interface name="${SAVER}">
      <method name="GetActive"><arg direction="out" type="b"/></method>
      <signal name="ActiveChanged"><arg type="b"/></signal>
    </interface></node>`
    const shown = Gio.DBusExportedObject.wrapJSObject(face, { GetActive: () => true })
    shown.export(Gio.DBus.session, '/org/gnome/ScreenSaver')
    own(SAVER, () => shown.emit_signal('ActiveChanged', new GLib.Variant('(b)', [true])))
  },
  session() {
    const face = `<node><interface name="${SESSION}"><property name="LockedHint" type="b" access="read"/></interface></node>`
    const state = { LockedHint: true }
    const shown = Gio.DBusExportedObject.wrapJSObject(face, state)
    const tell = () => shown.emit_property_changed('LockedHint', new GLib.Variant('b', state.LockedHint))
    shown.export(Gio.DBus.session, '/org/freedesktop/login1/session/auto')
    own('org.freedesktop.login1', tell)
    return () => {
      state.LockedHint = false
      tell()
    }
  },
  program() {
    Gio.File.new_for_path('/proc/self/comm').append_to(0, null).write_all('testlock', null)
    cover()
  },
}

Gtk.init(null)
const unlock = ways[ARGV[0]]()
print('done')
GLib.unix_signal_add(GLib.PRIORITY_DEFAULT, 15, () => {
  unlock?.()
  // Whoever hears of it asks once more.
  setTimeout(() => Gtk.main_quit(), 500)
  return GLib.SOURCE_REMOVE
})
Gtk.main()
