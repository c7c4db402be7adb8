// GNOME's shell on Wayland, and the extension by which it lets the application hear the talk key in every program.

import Gio from 'gi://Gio'
import GLib from 'gi://GLib'
import { SHELL } from '../../../gjs/gnome/protocol'
import { isOnWayland } from '../../../gjs/gnome/shell'
import type { Native } from '../../../gjs/native'
import { GNOME_EXTENSION } from '../../../shared/gnome-extension'
import type { Link } from '../../hosted/link'
import type { DesktopEvents } from '../../hosted/protocol'
import { callBus, openBus } from './bus'

const [ENABLED, DISABLED] = ['enabled-extensions', 'disabled-extensions']
/** As the shell counts the states of its extensions. */
const FAILED = 3
/** A shell that is busy with the user's sign-in doesn't answer each time. */
const MAX_QUESTIONS = 10

/** Tells the core how the extension stands from now on, where there is such a shell. */
export function createShellExtension(core: Link<DesktopEvents>) {
  let settings: Native = null
  let version = ''
  let hasFailed = false
  let hasRun = false

  async function ask(method: string, types: string, ...values: string[]): Promise<unknown> {
    const service = { name: 'org.gnome.Shell', path: '/org/gnome/Shell', onlyIfRunning: true }
    const args = new GLib.Variant(types, values)
    const answer = await callBus(await openBus('SESSION'), { ...service, method, args })
    return answer?.[0]
  }

  async function watch(): Promise<void> {
    for (let questions = 0; !version && questions < MAX_QUESTIONS; questions++)
      version = String(
        (await ask('org.freedesktop.DBus.Properties.Get', '(ss)', 'org.gnome.Shell', 'ShellVersion')) ?? '',
      )
    if (!version) return
    const info = await ask('org.gnome.Shell.Extensions.GetExtensionInfo', '(s)', GNOME_EXTENSION)
    hasFailed = (info as { state?: number } | undefined)?.state === FAILED

    settings = new Gio.Settings({ schema_id: 'org.gnome.shell' })
    settings.connect('changed', tell)
    Gio.bus_watch_name(Gio.BusType.SESSION, SHELL, Gio.BusNameWatcherFlags.NONE, onRunning, null)
    tell()
  }

  function onRunning(): void {
    hasRun = true
    tell()
  }

  function tell(): void {
    const names = (key: string): boolean => settings.get_strv(key).includes(GNOME_EXTENSION)
    const isOn = names(ENABLED) && !names(DISABLED)
    const areAllOff: boolean = settings.get_boolean('disable-user-extensions')
    // Extensions rest while the screen is locked, and run again after that.
    const isRunning = hasRun && isOn && !areAllOff
    core.tell('shellExtension', { version, isOn, isRunning, hasFailed, areAllOff })
  }

  if (isOnWayland) void watch()

  return {
    turnOn(): void {
      const others = (key: string): string[] =>
        settings.get_strv(key).filter((name: string) => name !== GNOME_EXTENSION)
      settings.set_strv(DISABLED, others(DISABLED))
      settings.set_strv(ENABLED, [...others(ENABLED), GNOME_EXTENSION])
      Gio.Settings.sync()
      tell()
    },
  }
}
