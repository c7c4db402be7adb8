// Runs under gjs: music that plays, from a player that takes its time to answer. It tells each change by one line.

import Gio from 'gi://Gio'
import GLib from 'gi://GLib'

const ANSWER_MS = 300
const FACE = `<node><interface name="org.mpris.MediaPlayer2.Player">
  <method name="Play"/><method name="Pause"/><property name="PlaybackStatus" type="s" access="read"/>
</interface></node>`

const player = { PlaybackStatus: '' }
function become(status, invocation) {
  player.PlaybackStatus = status
  print(status)
  GLib.timeout_add(GLib.PRIORITY_DEFAULT, ANSWER_MS, () => {
    invocation?.return_value(null)
    return GLib.SOURCE_REMOVE
  })
}
player.PlayAsync = (_, invocation) => become('Playing', invocation)
player.PauseAsync = (_, invocation) => become('Paused', invocation)

Gio.DBusExportedObject.wrapJSObject(FACE, player).export(Gio.DBus.session, '/org/mpris/MediaPlayer2')
Gio.bus_own_name(Gio.BusType.SESSION, 'org.mpris.MediaPlayer2.slow', 0, null, () => become('Playing'), null)
new GLib.MainLoop(null, false).run()
