// The GNOME desktop. The core's side is here; one program draws the windows, another speaks to the desktop.

import { spawn } from 'node:child_process'
import { readFileSync, rmSync } from 'node:fs'
import { homedir } from 'node:os'
import { basename, dirname, join, resolve } from 'node:path'
import { fileURLToPath } from 'node:url'
import type { SecondLaunch } from '../app'
import type { CoreCalls, HostCalls } from '../hosted/protocol'
import { createQuit } from '../hosted/quit'
import { createWindows } from '../hosted/windows'
import { httpOpen } from '../http'
import type { Platform } from '../index'
import { createListeners } from '../listeners'
import { createDesktop } from './desktop'
import { writeDesktopEntry } from './desktop-entry'
import { readFnKey } from './fn-key'
import { freeMemory, freeMemoryAtRest, giveBackFreed } from './free-memory'
import { createGnomeExtension } from './gnome-extension'
import { startHelper } from './helper'
import { type InstanceLock, runtimePathOf, takeInstanceLock } from './instance-lock'
import { isNewer } from './release'
import { createSession } from './session'
import { createTalkKey } from './talk-key'
import { followTimeZone } from './time-zone'
import { createUpdates } from './updates'

/** The web engine takes more memory than all the rest together: this long it waits for another window. */
const REST_AFTER_MS = 5000

/** Far more than any: a release has some 40 MB. */
const LARGEST_RELEASE_BYTES = 1e9

interface LinuxOptions {
  releases: { feedUrl: string; publicKey: string }
}

/**
 * Ties the helper programs, the windows, the session, the quit and the updates together. The
 * callbacks given to `host` and `desktop` name `windows`, `session` and `quit`, which are declared
 * after them. They may therefore run only once this function has got past those lines; earlier
 * they would throw.
 */
export function createLinuxPlatform({ releases }: LinuxOptions): Platform {
  const { env, argv } = process
  // Built or not, this file lies two folders below the application's own.
  const path = resolve(dirname(fileURLToPath(import.meta.url)), '../..')
  const packageResourcesPath = dirname(path)
  // Both names have to fit: `/opt/wembrix/resources/app` is a package, while a checkout in
  // `/home/me/wembrix` is not.
  const isPackaged = basename(path) === 'app' && basename(packageResourcesPath) === 'resources'
  const { version, productName } = JSON.parse(readFileSync(join(path, 'package.json'), 'utf8'))
  // A package has a command that starts the newest release, and tells its name where a program finds its own.
  const command = isPackaged
    ? [process.argv0]
    : [process.execPath, ...argv.slice(1, 2).map((script) => resolve(script))]
  const memoryLibrary = join(path, 'out/host/free-memory.node')
  // `||` rather than `??`, since an XDG variable that is set but empty counts as not set.
  const appDataPath = env.XDG_CONFIG_HOME || join(homedir(), '.config')
  // Drops the screen's number, so that `:0.0` and `:0` count as the same display when two copies
  // are compared. Without a display it is empty.
  const display = env.DISPLAY?.replace(/\.\d+$/, '') ?? ''
  const dataHome = env.XDG_DATA_HOME || join(homedir(), '.local/share')

  let name: string = productName
  // Kept on this side as well, because a host that has been started again has to be told it anew.
  let windowClass = 'wembrix'
  let userDataPath: string | null = null
  let lock: InstanceLock | null = null
  // Launches that came before anybody listened for them. `onSecondLaunch` hands them over.
  const earlyLaunches: SecondLaunch[] = []
  const secondLaunch = createListeners<[SecondLaunch]>()
  let isReady = false
  // A promise runs its function at once, so this is set before `giveUp` or `onThere` can need it.
  let settleReady: { resolve(): void; reject(error: Error): void }
  const ready = new Promise<void>((resolve, reject) => {
    settleReady = { resolve, reject }
  })

  // Serves both helpers. Before the desktop is there, the start fails with this error. Afterwards
  // `ready` is settled, the rejection changes nothing, and the application quits instead.
  function giveUp(): void {
    settleReady.reject(new Error('The desktop cannot be reached: is there a display?'))
    // The user's session has ended under the running application.
    if (isReady) quit.quit()
  }
  const host = startHelper<CoreCalls, HostCalls>({
    script: join(path, 'out/host/index.js'),
    // A function, since neither `windows` nor `session` exists yet: both are created from `host`.
    handlers: () => ({ ...windows.handlers, ...session.handlers }),
    onGone() {
      if (!quit.isUnderWay()) return windows.hostGone()
      // The end of the user's session, or of the terminal, reaches all programs at once: nothing is left to close.
      for (const window of windows.windows.all()) window.destroy()
    },
    onRestarted() {
      // A new host begins with its default class and gives a class only to windows that it creates
      // later. So this has to come before the windows are brought back.
      host.tell('setWindowClass', windowClass)
      session.bringBack()
      windows.bringBack()
    },
    onGivenUp: giveUp,
  })
  const desktop = createDesktop({
    script: join(path, 'out/host/desktop.js'),
    // Asked for each time, as `setName` may change the name after this.
    appName: () => name,
    talkKey: createTalkKey({
      env,
      configHome: appDataPath,
      extension: createGnomeExtension({
        forms: join(path, 'out/gnome-shell'),
        dataHome,
        application: isPackaged ? command[0]! : path,
      }),
    }),
    // Only the first call counts. It also starts the wait for rest, since an application may begin
    // without opening any window.
    onThere() {
      if (isReady) return
      isReady = true
      restWithoutWindows()
      settleReady.resolve()
    },
    onGivenUp: giveUp,
  })
  giveBackFreed(memoryLibrary)
  freeMemoryAtRest(memoryLibrary)
  followTimeZone(desktop.parts.power)
  const windows = createWindows(host)
  const session = createSession(host, join(path, 'out/app'))
  windows.onAllClosed(restWithoutWindows)
  const quit = createQuit({ windows: windows.windows.all, end })
  // From here on a new start is not handed to a process that is about to end; it waits for the
  // lock instead. There is no lock yet if the application quits before taking it.
  quit.onBeforeQuit(() => lock?.refuseLaunches())
  // `running` is null in a checkout, where no package is in use. The download folder is passed as
  // a function because the user-data path is set only later.
  const { updates, finish } = createUpdates({
    ...releases,
    version,
    running: isPackaged ? packageResourcesPath : null,
    updated: join(dataHome, 'wembrix/resources'),
    downloadFolder: getUserDataPath,
    exchangeProgram: join(path, 'out/host/exchange'),
    largest: LARGEST_RELEASE_BYTES,
    open: httpOpen,
    quit: quit.quit,
  })

  // Fails loudly when asked too early: `setUserDataPath` has to come before the lock and before
  // `getSpareDataPath`.
  function getUserDataPath(): string {
    if (!userDataPath) throw new Error('The user-data path has not been set')
    return userDataPath
  }

  // The order matters. `finish` runs while the lock still keeps other copies out, and tells
  // whether to start again. The lock is released before the new process is spawned, which would
  // otherwise find it taken. Detached and without ties to this process, the new one outlives the
  // exit.
  function end(): void {
    const startAgain = finish()
    lock?.release()
    if (startAgain) spawn(command[0]!, command.slice(1), { detached: true, stdio: 'ignore' }).unref()
    process.exit(0)
  }

  // Looks at the windows when the time is up, so one that was opened meanwhile keeps the host at
  // work. Several waits may overlap, and each checks for itself. `unref` lets the process end
  // without waiting for them.
  function restWithoutWindows(): void {
    setTimeout(() => {
      if (windows.windows.all().length > 0) return
      host.rest()
      freeMemory(memoryLibrary)
    }, REST_AFTER_MS).unref()
  }

  function hearSecondLaunch(launch: SecondLaunch): void {
    if (secondLaunch.isEmpty) earlyLaunches.push(launch)
    else secondLaunch.emit(launch)
  }

  // Subscribes to something that doesn't happen here. The function it returns, which would remove
  // the listener, has nothing to do.
  const never = () => () => {}

  return {
    ...desktop.parts,
    name: 'linux',
    can: {
      widget: true,
      accessibility: true,
      speech: true,
      permissions: true,
      speechConsent: false,
      installedApps: true,
      tray: true,
      loginItem: false,
      applicationMenu: false,
      dock: false,
      grantHelper: false,
      fnPreference: false,
    },
    app: {
      version,
      isPackaged,
      path,
      packageResourcesPath,
      appDataPath,
      argv: argv.slice(2),
      arch: process.arch,
      systemVersion: readSystemFact('VERSION_ID'),
      systemName: readSystemFact('PRETTY_NAME'),
      getName: () => name,
      setName(next) {
        name = next
      },
      setUserModelId(id) {
        windowClass = id
        host.tell('setWindowClass', id)
      },
      setUserDataPath(folder) {
        userDataPath = folder
      },
      getUserDataPath,
      getSpareDataPath: () => runtimePathOf(getUserDataPath(), env.XDG_RUNTIME_DIR),
      // Needs the user-data path. False means that this copy has no lock and should not go on, for
      // instance because its launch was handed to the one that runs.
      async takeSingleInstanceLock() {
        lock = await takeInstanceLock({
          folder: getUserDataPath(),
          runtimeFolder: env.XDG_RUNTIME_DIR,
          self: { version, display },
          launch: { argv: argv.slice(2) },
          onSecondLaunch: hearSecondLaunch,
          async mayReplace(other) {
            // Whoever opened a link wants it to be opened by the application that runs.
            if (argv.length > 2) return false
            // The version is compared before the screen, so a newer copy on another screen asks
            // one question and not two.
            if (isNewer(version, other.version))
              return desktop.ask(
                'confirm',
                'A newer Wembrix is installed',
                'The one before it still runs. Restart to finish the installation.',
                'Restart',
              )
            if (display !== other.display)
              return desktop.ask(
                'confirm',
                'Wembrix runs on another screen',
                'It hears your key and writes your words only there. You can end it there and go on here.',
                'Go On Here',
              )
            // Same screen and nothing newer: the launch goes to the copy that runs.
            return false
          },
          mayEndOther: () =>
            desktop.ask(
              'confirm',
              'Wembrix does not answer',
              'It is running already, but does not react. You can end it and start it again.',
              'End and Start Again',
            ),
        })
        // Pages write to the folder as soon as the host knows it, and it may belong to another process.
        if (lock) session.setDataFolder(getUserDataPath())
        return lock !== null
      },
      // `splice` empties the list as it hands it over, so a second listener doesn't get the same
      // early launches again.
      onSecondLaunch(listener) {
        const remove = secondLaunch.add(listener)
        for (const launch of earlyLaunches.splice(0)) listener(launch)
        return remove
      },
      // Makes this application the one that opens links of the scheme. In the entry, `%u` stands
      // for the link, which reaches the program as an argument and so becomes part of its launch.
      async registerUrlScheme(scheme) {
        const contentType = `x-scheme-handler/${scheme}`
        const entry = join(dataHome, 'applications', `${scheme}.desktop`)
        // The package has an entry for everybody, which goes with it. One that a checkout left would hide it.
        if (isPackaged) rmSync(entry, { force: true })
        else
          writeDesktopEntry(entry, {
            name,
            command: [...command, '%u'],
            icon: join(path, 'resources/build/icon.png'),
            windowClass: scheme,
            contentTypes: [contentType],
            listed: false,
          })
        // The handler is named by its entry's file, so a checkout has to write that first.
        await desktop.ask('setDefaultHandler', `${scheme}.desktop`, contentType)
      },
      // Links, and starts by the icon, arrive as second launches here.
      onOpenUrl: never,
      onActivate: never,
      whenReady: () => ready,
      isReady: () => isReady,
      async explain(title, body) {
        await desktop.ask('confirm', title, body)
      },
      // Ends at once, without passing through `end`: no update is finished and nothing starts
      // again. The kernel takes the lock back.
      exit: (code) => process.exit(code),
      quit: quit.quit,
      onBeforeQuit: quit.onBeforeQuit,
      onWillQuit: quit.onWillQuit,
      onAllWindowsClosed: windows.onAllClosed,
      onWindowFocused: windows.onFocused,
      focus: () => windows.windows.all()[0]?.focus(),
      showInDock: () => {},
      openExternal: (url) => desktop.ask('openExternal', url),
    },
    windows: windows.windows,
    session: {
      ...session.session,
      // This can happen with no window open, and then no closing window would start the wait for
      // rest. It starts here, even if the clearing failed.
      clearStorage: (kind) => session.session.clearStorage(kind).finally(restWithoutWindows),
    },
    menus: { setApplicationMenu: () => {} },
    updates,
    loginItem: { get: () => ({ openAtLogin: false, openedAtLogin: false }), set: () => {} },
    fnKey: readFnKey(env),
  }
}

/** Reads what the distribution says of itself; empty when it doesn't say that. */
function readSystemFact(name: 'VERSION_ID' | 'PRETTY_NAME'): string {
  try {
    const facts = readFileSync('/etc/os-release', 'utf8')
    // The `m` flag lets `^` match at each line, so the name has to begin one. Quotes are optional:
    // `VERSION_ID="24.04"` and `VERSION_ID=24.04` both give `24.04`.
    return new RegExp(`^${name}="?([^"\\n]*)`, 'm').exec(facts)?.[1] ?? ''
  } catch {
    return ''
  }
}
