// Runs under gjs: chooses an entry of the application's menu in the status area, as a panel does when it is clicked.
//   LABEL

import Gio from 'gi://Gio'
import GLib from 'gi://GLib'

const [label] = ARGV
const bus = Gio.bus_get_sync(Gio.BusType.SESSION, null)
const call = (name, path, method, args = null) => {
  const at = method.lastIndexOf('.')
  const [face, member] = [method.slice(0, at), method.slice(at + 1)]
  return bus
    .call_sync(name, path, face, member, args, null, Gio.DBusCallFlags.NO_AUTO_START, 1000, null)
    .recursiveUnpack()
}

function choose(name) {
  const menu = '/org/ayatana/NotificationItem/wembrix/Menu'
  const all = new GLib.Variant('(iias)', [0, -1, []])
  const [, [, , entries]] = call(name, menu, 'com.canonical.dbusmenu.GetLayout', all)
  const [id] = entries.find(([, properties]) => properties.label === label)
  const click = new GLib.Variant('(isvu)', [id, 'clicked', new GLib.Variant('s', ''), 0])
  call(name, menu, 'com.canonical.dbusmenu.Event', click)
}

const [names] = call('org.freedesktop.DBus', '/', 'org.freedesktop.DBus.ListNames')
const chosen = names
  .filter((name) => name.startsWith(':'))
  .some((name) => {
    try {
      choose(name)
      return true
    } catch {
      return false
    }
  })
print(chosen ? 'chosen' : 'missing')
