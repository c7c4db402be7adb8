// The host of the windows: the one program that holds the web engine. It holds nothing that the core could not give a
// new host again, rests while there is no window, and ends with the core.

import GLib from 'gi://GLib'
import Gtk from 'gi://Gtk?version=3.0'
import type { CoreCalls, HostCalls } from '../../hosted/protocol'
import { connectToCore } from './pipe'
import { createWeb } from './web'
import { createWindows } from './windows'

Gtk.init(null)
// Otherwise the desktop would know this program by the name of the interpreter.
GLib.set_prgname('wembrix')

const core = connectToCore<HostCalls, CoreCalls>({
  handlers: () => ({
    ...windows.handlers,
    session: web.configure,
    clearStorage: web.clearStorage,
    setWindowClass: windows.setClass,
  }),
  onEnd: () => Gtk.main_quit(),
})

const web = createWeb(core)
const windows = createWindows({ core, web })
Gtk.main()
