import Gdk from 'gi://Gdk?version=3.0'
import Gio from 'gi://Gio'
import GLib from 'gi://GLib'
import Gtk from 'gi://Gtk?version=3.0'
import type { Native } from '../../../gjs/native'
import { restoreTheme } from '../../../gjs/program/theme'
import type { Link } from '../../hosted/link'
import type { DesktopEvents } from '../../hosted/protocol'
import type { Point, Rectangle } from '../../system'
import { asked } from './asked'

const bus = (type: number): Promise<Native | null> =>
  asked<Native>((done) => Gio.bus_get(type, null, done), Gio.bus_get_finish).catch(() => null)

function callBus(
  connection: Native,
  [name, path, method]: [name: string, path: string, method: string],
  args: unknown,
): Promise<boolean> {
  const dot = method.lastIndexOf('.')
  return asked(
    (done) =>
      connection.call(
        name,
        path,
        method.slice(0, dot),
        method.slice(dot + 1),
        args,
        null,
        Gio.DBusCallFlags.NONE,
        2000,
        null,
        done,
      ),
    (result) => connection.call_finish(result),
  ).then(
    () => true,
    () => false,
  )
}

/** Tells the core of sleep, locks and the network from now on; answers what holds at the start. */
export async function watchSystem(core: Link<DesktopEvents>) {
  const network = Gio.NetworkMonitor.get_default()
  network.connect('network-changed', (_: unknown, available: boolean) => core.tell('online', available))

  const [session, system] = await Promise.all([bus(Gio.BusType.SESSION), bus(Gio.BusType.SYSTEM)])

  const listen = (connection: Native, name: string, signal: string, heard: (value: unknown) => void) => {
    connection?.signal_subscribe(
      null,
      name,
      signal,
      null,
      null,
      Gio.DBusSignalFlags.NONE,
      (_c: unknown, _s: unknown, _p: unknown, _i: unknown, _n: unknown, args: Native) =>
        heard(args.deepUnpack()[0]),
    )
  }
  listen(system, 'org.freedesktop.login1.Manager', 'PrepareForSleep', (goingToSleep) => {
    if (!goingToSleep) core.tell('resumed')
  })
  listen(system, 'org.freedesktop.login1.Session', 'Unlock', () => core.tell('unlocked'))
  for (const saver of ['org.gnome.ScreenSaver', 'org.freedesktop.ScreenSaver']) {
    listen(session, saver, 'ActiveChanged', (active) => {
      if (!active) core.tell('unlocked')
    })
  }

  return { online: Boolean(network.network_available), accessibility: await hasAccessibility() }
}

/** The service starts when somebody asks for it, which may take too long while the user's session begins. */
export async function hasAccessibility(): Promise<boolean> {
  const session = await bus(Gio.BusType.SESSION)
  return (
    session !== null && callBus(session, ['org.a11y.Bus', '/org/a11y/bus', 'org.a11y.Bus.GetAddress'], null)
  )
}

export async function notify(from: string, title: string, body: string): Promise<void> {
  const connection = await bus(Gio.BusType.SESSION)
  const message = new GLib.Variant('(susssasa{sv}i)', [from, 0, '', title, body, [], {}, -1])
  if (!connection) return
  await callBus(
    connection,
    [
      'org.freedesktop.Notifications',
      '/org/freedesktop/Notifications',
      'org.freedesktop.Notifications.Notify',
    ],
    message,
  )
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
  const context = Gdk.Display.get_default().get_app_launch_context()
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
