/*
 * Checks how far the talk key reaches on each desktop, and when the GNOME extension is written.
 * One temporary folder serves as the store of forms, the data home and the settings folder. The
 * tests play the shell: they pass its state to hear(), then look at reach(), allow() and the
 * installed files.
 */
import { existsSync, mkdirSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterEach, beforeEach, describe, expect, it } from 'vitest'
import type { ShellExtension } from '../hosted/protocol'
import { createGnomeExtension } from './gnome-extension'
import { createTalkKey } from './talk-key'

let folder: string
beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), 'wembrix-talk-key-'))
  // Two forms cover GNOME 42 to 44 and 45 to 46, so version 99.0 finds none.
  release('42', ['42', '43', '44'], 'old form')
  release('45', ['45', '46'], 'new form')
})
afterEach(() => rmSync(folder, { recursive: true }))

/**
 * Called again for the same form, it overwrites the files, as a new release of the application
 * would.
 */
function release(form: string, versions: string[], script: string): void {
  const place = join(folder, 'forms', form)
  mkdirSync(place, { recursive: true })
  writeFileSync(join(place, 'extension.js'), script)
  writeFileSync(join(place, 'metadata.json'), JSON.stringify({ 'shell-version': versions }))
}

/**
 * Each call stands for a fresh start: only what lies in the folder outlasts it.
 */
const startOn = (XDG_CURRENT_DESKTOP: string, WAYLAND_DISPLAY?: string, KDE_SESSION_VERSION?: string) =>
  createTalkKey({
    env: { XDG_CURRENT_DESKTOP, WAYLAND_DISPLAY, KDE_SESSION_VERSION },
    configHome: folder,
    extension: createGnomeExtension({
      forms: join(folder, 'forms'),
      dataHome: folder,
      application: '/usr/bin/wembrix',
    }),
  })

describe('on GNOME', () => {
  const off: ShellExtension = {
    version: '43.9',
    isOn: false,
    isRunning: false,
    hasFailed: false,
    areAllOff: false,
  }
  const on = { ...off, isOn: true }
  const installed = () => join(folder, 'gnome-shell/extensions/wembrix@ai.wembrix.voice')
  const script = () => readFileSync(join(installed(), 'extension.js'), 'utf8')

  it('reaches every program once the user has allowed it and signed in anew', () => {
    const talkKey = startOn('ubuntu:GNOME', 'wayland-0')
    talkKey.hear(off)
    expect(talkKey.reach()).toBe('allowable')
    expect(existsSync(installed())).toBe(false)
    expect(talkKey.allow()).toBe(true)
    // allow() only writes the files. That the extension is on comes from the shell, and until it
    // also runs, the user has to sign in anew.
    talkKey.hear(on)
    expect(talkKey.reach()).toBe('next-sign-in')
    expect(JSON.parse(readFileSync(join(installed(), 'metadata.json'), 'utf8'))).toEqual({
      'shell-version': ['42', '43', '44'],
      application: '/usr/bin/wembrix',
    })
    talkKey.hear({ ...on, isRunning: true })
    expect(talkKey.reach()).toBe('everywhere')
  })

  it('renews what is allowed at the next start, also for another GNOME, and nothing else', () => {
    const first = startOn('GNOME', 'wayland-0')
    first.hear(off)
    first.allow()
    release('42', ['43'], 'mended')
    // The shell says that the extension is off, so the installed script stays as it is, although a
    // newer one is there.
    startOn('GNOME', 'wayland-0').hear(off)
    expect(script()).toBe('old form')
    startOn('GNOME', 'wayland-0').hear(on)
    expect(script()).toBe('mended')
    startOn('GNOME', 'wayland-0').hear({ ...on, version: '46.1' })
    expect(script()).toBe('new form')

    // The shell still calls the extension on, but its folder is gone. It is not put back by
    // itself: the user has to allow it again.
    rmSync(installed(), { recursive: true })
    const removed = startOn('GNOME', 'wayland-0')
    removed.hear(on)
    expect(removed.reach()).toBe('allowable')
    expect(existsSync(installed())).toBe(false)
  })

  // Each case changes one fact of a state in which the extension could otherwise be allowed.
  it.each([
    ['the user wants no extensions', { areAllOff: true }, 'extensions-off'],
    ['the shell is newer than the application', { version: '99.0' }, 'some-programs'],
    ['the extension breaks down in this shell', { hasFailed: true }, 'some-programs'],
  ])('offers nothing to allow where %s', (_, facts, reach) => {
    const talkKey = startOn('GNOME', 'wayland-0')
    talkKey.hear({ ...off, ...facts })
    expect(talkKey.reach()).toBe(reach)
    expect(talkKey.allow()).toBe(false)
  })
})

// Without a Wayland display the desktop doesn't matter. On KDE the setting counts only inside its
// own group: version 5 needs "All", version 6 accepts everything but "None".
it.each([
  ['GNOME', undefined, undefined, '', 'everywhere'],
  ['KDE', undefined, '5', '', 'everywhere'],
  ['sway', 'wayland-1', undefined, '', 'some-programs'],
  ['KDE', 'wayland-0', '5', '', 'kde-setting'],
  ['KDE', 'wayland-0', '5', '[Xwayland]\nScale=2\nXwaylandEavesdrops=All\n', 'everywhere'],
  ['KDE', 'wayland-0', '5', '[Xwayland]\nXwaylandEavesdrops=Modifiers\n', 'kde-setting'],
  ['KDE', 'wayland-0', '5', '[Xwayland]\nScale=2\n\n[Other]\nXwaylandEavesdrops=All\n', 'kde-setting'],
  ['KDE', 'wayland-0', '6', '', 'everywhere'],
  ['KDE', 'wayland-0', '6', '[Xwayland]\nXwaylandEavesdrops=Modifiers\n', 'everywhere'],
  ['KDE', 'wayland-0', '6', '[Xwayland]\nXwaylandEavesdrops=None\n', 'kde-setting'],
])(
  'on %s with the Wayland display %s, version %s and the settings "%s" it reaches: %s',
  (desktop, display, version, kwin, reach) => {
    // Without settings no file is written, so that reading it fails and counts as nothing set.
    if (kwin) writeFileSync(join(folder, 'kwinrc'), kwin)
    expect(startOn(desktop, display, version).reach()).toBe(reach)
  },
)
