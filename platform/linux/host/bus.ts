import Gio from 'gi://Gio'
import type { Native } from '../../../gjs/native'
import { asked } from './asked'

const PATIENCE_MS = 2000

interface Call {
  name: string
  path: string
  /** With the interface that it belongs to: "org.freedesktop.DBus.Properties.Get". */
  method: string
  args?: Native
  /** A service that doesn't run is not started for this. */
  onlyIfRunning?: boolean
}

/** The connection to the user's bus, or to the system's; null where there is none. */
export const openBus = (type: 'SESSION' | 'SYSTEM'): Promise<Native | null> =>
  asked<Native>((done) => Gio.bus_get(Gio.BusType[type], null, done), Gio.bus_get_finish).catch(() => null)

/** Resolves with all that the service answers, and with null when it doesn't. */
export function callBus(
  bus: Native | null,
  { name, path, method, args = null, onlyIfRunning = false }: Call,
): Promise<unknown[] | null> {
  if (!bus) return Promise.resolve(null)
  const dot = method.lastIndexOf('.')
  const flags = onlyIfRunning ? Gio.DBusCallFlags.NO_AUTO_START : Gio.DBusCallFlags.NONE
  return asked<unknown[]>(
    (done) =>
      bus.call(
        name,
        path,
        method.slice(0, dot),
        method.slice(dot + 1),
        args,
        null,
        flags,
        PATIENCE_MS,
        null,
        done,
      ),
    (result) => bus.call_finish(result).recursiveUnpack(),
  ).catch(() => null)
}

/** Hears a signal from whoever sends it; `about` is the first of its values, where only one is of interest. */
export function listenOnBus(
  bus: Native | null,
  signal: string,
  heard: (...values: unknown[]) => void,
  about: string | null = null,
): void {
  const dot = signal.lastIndexOf('.')
  bus?.signal_subscribe(
    null,
    signal.slice(0, dot),
    signal.slice(dot + 1),
    null,
    about,
    Gio.DBusSignalFlags.NONE,
    (_c: unknown, _s: unknown, _p: unknown, _i: unknown, _n: unknown, values: Native) =>
      heard(...values.recursiveUnpack()),
  )
}
