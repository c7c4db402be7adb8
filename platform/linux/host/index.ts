// The desktop host: the one program that draws the application's windows and speaks for it to the desktop.
// It holds nothing that the core could not give a new host again, and ends with the core.

import GLib from 'gi://GLib'
import Gtk from 'gi://Gtk?version=3.0'
import type { CoreCalls, HostCalls } from '../../hosted/protocol'
import { launchApp, listInstalledApps } from './apps'
import { fileIcon, imageFile } from './images'
import { fetchEncryptionKey, fetchUnlockedKey } from './keychain'
import { connectToCore } from './pipe'
import { createShortcuts } from './shortcuts'
import { confirm, cursor, notify, openExternal, setDefaultHandler, watchSystem, workArea } from './system'
import { createTray } from './tray'
import { createWeb } from './web'
import { createWindows } from './windows'

Gtk.init(null)
// Otherwise the desktop would know it by the name of the interpreter.
GLib.set_prgname('wembrix')

const core = connectToCore<HostCalls, CoreCalls>({
  handlers: () => ({
    ...windows.handlers,
    session: web.configure,
    clearStorage: web.clearStorage,

    setWindowClass: windows.setClass,
    showTray: tray.show,
    removeTray: tray.remove,
    notify,
    confirm,
    registerShortcut: shortcuts.register,
    unregisterShortcut: shortcuts.unregister,
    openExternal,
    setDefaultHandler,
    installedApps: listInstalledApps,
    launchApp,
    image: imageFile,
    fileIcon,
    cursor,
    workArea,
    encryptionKey: fetchUnlockedKey,
  }),
  onEnd: () => Gtk.main_quit(),
})

const web = createWeb(core)
const windows = createWindows({ core, web })
const tray = createTray(core)
const shortcuts = createShortcuts(core)

// Promises only go on while no promise waits for the main loop itself.
void Promise.all([watchSystem(core), fetchEncryptionKey()]).then(([facts, encryptionKey]) =>
  core.tell('hello', { ...facts, encryptionKey }),
)
Gtk.main()
