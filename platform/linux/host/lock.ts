// Whether the screen is locked. Desktops tell it in different ways, and some in several: one is enough.

import GLib from 'gi://GLib'
import type { Native } from '../../../gjs/native'
import { callBus, listenOnBus } from './bus'
import { watchLockPrograms } from './lock-programs'

/** The services by which desktops lock the screen. The oldest of them has given the others its methods. */
const LOCKS = ['gnome', 'freedesktop', 'mate', 'cinnamon', 'xfce'].map((desktop) => ({
  name: `org.${desktop}.ScreenSaver`,
  path: `/org/${desktop}/ScreenSaver`,
}))
const SESSION = 'org.freedesktop.login1.Session'

interface Deps {
  /** The user's bus and the system's. Without one, what it would tell of counts as not locked. */
  session: Native | null
  system: Native | null
  /** Called with what holds at the start, and at each change. */
  tell(isLocked: boolean): void
}

export async function watchLock({ session, system, tell }: Deps): Promise<void> {
  const locked = new Set<string>()
  let told: boolean | null = null

  function note(by: string, isLocked: unknown): void {
    if (isLocked === true) locked.add(by)
    else locked.delete(by)
    if (told !== null) report()
  }

  function report(): void {
    const isLocked = locked.size > 0
    if (isLocked === told) return
    told = isLocked
    tell(isLocked)
  }

  /** Asks about this session alone, which is "auto" for all its programs: others may be locked, too. */
  async function readHint(): Promise<void> {
    const answer = await callBus(system, {
      name: 'org.freedesktop.login1',
      path: '/org/freedesktop/login1/session/auto',
      method: 'org.freedesktop.DBus.Properties.Get',
      args: new GLib.Variant('(ss)', [SESSION, 'LockedHint']),
    })
    note(SESSION, answer?.[0])
  }

  for (const { name } of LOCKS) {
    listenOnBus(session, `${name}.ActiveChanged`, (isLocked) => note(name, isLocked))
    // One that has crashed locks nothing any more, and will never say so.
    const onOwner = (_name: unknown, _before: unknown, owner: unknown) => owner || note(name, false)
    listenOnBus(session, 'org.freedesktop.DBus.NameOwnerChanged', onOwner, name)
  }
  listenOnBus(system, 'org.freedesktop.DBus.Properties.PropertiesChanged', readHint, SESSION)

  const readLocks = LOCKS.map(async ({ name, path }) => {
    const answer = await callBus(session, { name, path, method: `${name}.GetActive`, onlyIfRunning: true })
    if (answer) note(name, answer[0])
  })
  await Promise.all([readHint(), ...readLocks])
  try {
    watchLockPrograms((isLocked) => note('program', isLocked))
  } catch (error) {
    // The X server may have too many programs to serve.
    printerr(String(error))
  }
  report()
}
