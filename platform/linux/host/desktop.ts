// What the application needs of the desktop at all times: tray, shortcuts, clipboard, keychain, notifications. It does
// without the web engine, whose program comes and goes with the windows.

import GLib from 'gi://GLib'
import Gtk from 'gi://Gtk?version=3.0'
import { startWithoutTheme } from '../../../gjs/program/theme'
import type { DesktopCalls, DesktopEvents } from '../../hosted/protocol'
import { launchApp, listInstalledApps } from './apps'
import { createClipboard } from './clipboard'
import { fileIcon, imageFile } from './images'
import { fetchEncryptionKey, fetchUnlockedKey } from './keychain'
import { connectToCore } from './pipe'
import { createShellExtension } from './shell'
import { createShortcuts } from './shortcuts'
import {
  confirm,
  cursor,
  hasAccessibility,
  notify,
  openExternal,
  setDefaultHandler,
  watchSystem,
  workArea,
} from './system'
import { createTray } from './tray'

// This program draws next to nothing, and OpenGL would take most of its memory. The programs that it opens need it.
GLib.setenv('GDK_GL', 'disable', true)
startWithoutTheme()
GLib.unsetenv('GDK_GL')
// Nor is it for them that the application works under X11: most are better off without.
GLib.unsetenv('GDK_BACKEND')
// Otherwise the desktop would know this program by the name of the interpreter.
GLib.set_prgname('wembrix')

const clipboard = createClipboard(() => core.tell('pasted'))
const core = connectToCore<DesktopCalls, DesktopEvents>({
  handlers: () => ({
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
    accessibility: hasAccessibility,
    turnOnShellExtension: shellExtension.turnOn,
    cursor,
    workArea,
    encryptionKey: fetchUnlockedKey,
    ...clipboard.handlers,
  }),
  onEnd: () => void clipboard.close().then(() => Gtk.main_quit()),
})

const tray = createTray(core)
const shortcuts = createShortcuts(core)
const shellExtension = createShellExtension(core)

// Promises only go on while no promise waits for the main loop itself.
void Promise.all([watchSystem(core), fetchEncryptionKey()]).then(([facts, encryptionKey]) =>
  core.tell('hello', { ...facts, encryptionKey }),
)
Gtk.main()
