import Gdk from 'gi://Gdk?version=3.0'
import Gio from 'gi://Gio'
import GObject from 'gi://GObject'
import type { Native } from '../../../gjs/native'
import { MAIN_WINDOW_CLASS } from '../../../gjs/x11/applications'
import { readNumber } from '../../../gjs/x11/property'
import { askActiveWindow, factsOf } from '../../../gjs/x11/window'

/** Has a token that is known before the program is started. */
const LaunchContext = GObject.registerClass(
  class LaunchContext extends Gio.AppLaunchContext {
    token: string | null = null

    vfunc_get_startup_notify_id(): string | null {
      return this.token
    }
  },
)

/**
 * For an application that is opened for the user. Where it runs already, the desktop brings it to the front only for a
 * token of the user's last press, which this program doesn't get: it was in the main window.
 */
export function createLaunchContext(app: Native): Native {
  const context = new LaunchContext()
  if (!app.get_boolean('StartupNotify')) return context
  const desktop = Gdk.Display.get_default().get_app_launch_context()
  desktop.set_timestamp(askActiveWindow(readPressTime) ?? Gdk.CURRENT_TIME)
  context.token = desktop.get_startup_notify_id(app, [])
  // Native programs of Wayland know it by this name, which GLib leaves out before version 2.76.
  context.setenv('XDG_ACTIVATION_TOKEN', context.token)
  return context
}

function readPressTime(window: Native): number {
  const { id, windowClass } = factsOf(window)
  if (windowClass !== MAIN_WINDOW_CLASS) return Gdk.CURRENT_TIME
  return readNumber(readNumber(id, '_NET_WM_USER_TIME_WINDOW', 'WINDOW') || id, '_NET_WM_USER_TIME')
}
