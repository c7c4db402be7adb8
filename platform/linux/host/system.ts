import Gdk from 'gi://Gdk?version=3.0'
import Gio from 'gi://Gio'
import GLib from 'gi://GLib'
import Gtk from 'gi://Gtk?version=3.0'
import { restoreTheme } from '../../../gjs/program/theme'
import type { Link } from '../../hosted/link'
import type { DesktopEvents } from '../../hosted/protocol'
import type { Point, Rectangle } from '../../system'
import { asked } from './asked'
import { callBus, listenOnBus, openBus } from './bus'
import { createLaunchContext } from './launch'
import { watchLock } from './lock'

/** Tells the core of sleep, locks and the network from now on; answers what holds at the start. */
export async function watchSystem(core: Link<DesktopEvents>) {
  const network = Gio.NetworkMonitor.get_default()
  // The first word may be wrong: newer ones say that there is no network until they have asked for it.
  const tellNetwork = () => core.tell('online', Boolean(network.network_available))
  network.connect('network-changed', tellNetwork)
  tellNetwork()

  const [session, system] = await Promise.all([openBus('SESSION'), openBus('SYSTEM')])
  listenOnBus(system, 'org.freedesktop.login1.Manager.PrepareForSleep', (goingToSleep) => {
    if (!goingToSleep) core.tell('resumed')
  })
  void watchLock({ session, system, tell: (isLocked) => core.tell('locked', isLocked) })

  return { accessibility: await hasAccessibility() }
}

/** The service starts when somebody asks for it, which may take too long while the user's session begins. */
export async function hasAccessibility(): Promise<boolean> {
  const service = { name: 'org.a11y.Bus', path: '/org/a11y/bus', method: 'org.a11y.Bus.GetAddress' }
  return (await callBus(await openBus('SESSION'), service)) !== null
}

export async function notify(from: string, title: string, body: string): Promise<void> {
  await callBus(await openBus('SESSION'), {
    name: 'org.freedesktop.Notifications',
    path: '/org/freedesktop/Notifications',
    method: 'org.freedesktop.Notifications.Notify',
    args: new GLib.Variant('(susssasa{sv}i)', [from, 0, '', title, body, [], {}, -1]),
  })
}

export function confirm(title: string, body: string, action?: string): Promise<boolean> {
  restoreTheme()
  const dialog = new Gtk.MessageDialog({ title: 'Wembrix', text: title, secondary_text: body })
  dialog.set_position(Gtk.WindowPosition.CENTER)
  dialog.add_button(action ? 'Cancel' : 'Close', Gtk.ResponseType.CANCEL)
  if (action) dialog.add_button(action, Gtk.ResponseType.ACCEPT)
  return new Promise((resolve) => {
    dialog.connect('response', (_: unknown, response: number) => {
      dialog.destroy()
      resolve(response === Gtk.ResponseType.ACCEPT)
    })
    dialog.present()
  })
}

export async function openExternal(url: string): Promise<void> {
  const app = Gio.AppInfo.get_default_for_uri_scheme(GLib.uri_parse_scheme(url))
  const context = app && createLaunchContext(app)
  await asked(
    (done) => Gio.AppInfo.launch_default_for_uri_async(url, context, null, done),
    Gio.AppInfo.launch_default_for_uri_finish,
  )
}

/** Makes a desktop entry the one that opens a content type. */
export function setDefaultHandler(entry: string, contentType: string): void {
  Gio.DesktopAppInfo.new(entry)?.set_as_default_for_type(contentType)
}

export function cursor(): Point {
  const [, x, y] = Gdk.Display.get_default().get_default_seat().get_pointer().get_position()
  return { x, y }
}

export function workArea(near: Point): Rectangle {
  const { x, y, width, height } = Gdk.Display.get_default()
    .get_monitor_at_point(near.x, near.y)
    .get_workarea()
  return { x, y, width, height }
}
