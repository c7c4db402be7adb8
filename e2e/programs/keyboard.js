// Runs under gjs, on GNOME's Wayland, where tools for X11 reach no native program. Presses keys as a person does, by the
// kernel's numbers: each line names one, with "+" or "-" in front of it for "down" and "up".

import Gio from 'gi://Gio'
import GLib from 'gi://GLib'

const NAME = 'org.gnome.Mutter.RemoteDesktop'
const call = (path, face, method, args) =>
  Gio.DBus.session.call_sync(NAME, path, face, method, args, null, Gio.DBusCallFlags.NONE, -1, null)

const [session] = call('/org/gnome/Mutter/RemoteDesktop', NAME, 'CreateSession', null).recursiveUnpack()
call(session, `${NAME}.Session`, 'Start', null)
// The shell begins with an overview of all windows, to which the keys would go.
const closed = new GLib.Variant('(ssv)', [
  'org.gnome.Shell',
  'OverviewActive',
  GLib.Variant.new_boolean(false),
])
const [shell, properties] = ['org.gnome.Shell', 'org.freedesktop.DBus.Properties']
Gio.DBus.session.call_sync(shell, '/org/gnome/Shell', properties, 'Set', closed, null, 0, -1, null)
print('ready')

const input = new Gio.DataInputStream({ base_stream: new Gio.UnixInputStream({ fd: 0 }) })
for (let [line] = input.read_line_utf8(null); line !== null; [line] = input.read_line_utf8(null)) {
  const stroke = new GLib.Variant('(ub)', [Number(line.slice(1)), line[0] === '+'])
  call(session, `${NAME}.Session`, 'NotifyKeyboardKeycode', stroke)
  // No finger is faster, and an input method would hear of a letter once the modifier is up again.
  GLib.usleep(30_000)
}
