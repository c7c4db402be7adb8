// Runs under gjs: a screen that is locked for as long as this program runs, as a desktop or as the system tells it.

import Gio from 'gi://Gio'
import GLib from 'gi://GLib'

const SESSION = 'org.freedesktop.login1.Session'
const SAVER = 'org.gnome.ScreenSaver'
const faces = {
  [SAVER]: `<node><interface name="${SAVER}">
    <method name="GetActive"><arg direction="out" type="b"/></method><signal name="ActiveChanged"><arg type="b"/></signal>
  </interface></node>`,
  [SESSION]: `<node><interface name="${SESSION}"><property name="LockedHint" type="b" access="read"/></interface></node>`,
}

const [by] = ARGV
const lock = { GetActive: () => true, LockedHint: true }
const shown = Gio.DBusExportedObject.wrapJSObject(faces[by], lock)
const path = by === SAVER ? '/org/gnome/ScreenSaver' : '/org/freedesktop/login1/session/auto'
const name = by === SAVER ? SAVER : 'org.freedesktop.login1'
const tell = () => {
  if (by === SAVER) shown.emit_signal('ActiveChanged', new GLib.Variant('(b)', [true]))
  else shown.emit_property_changed('LockedHint', new GLib.Variant('b', lock.LockedHint))
}

shown.export(Gio.DBus.session, path)
Gio.bus_own_name(Gio.BusType.SESSION, name, 0, null, tell, null)
const loop = new GLib.MainLoop(null, false)
GLib.unix_signal_add(GLib.PRIORITY_DEFAULT, 15, () => {
  lock.LockedHint = false
  // A desktop's lock that crashes says nothing.
  if (by === SESSION) tell()
  GLib.timeout_add(GLib.PRIORITY_DEFAULT, 500, () => loop.quit())
  return GLib.SOURCE_REMOVE
})
loop.run()
