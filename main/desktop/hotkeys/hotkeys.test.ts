import { mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest'
import { createFnPreference, type FnPreferenceDeps } from './fn-preference'
import { createGlobalHotkeys, type HotkeysDeps } from './hotkeys'
import { createStoredHotkeys } from './stored'

let folder: string
let file: string
beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), 'hotkeys-'))
  file = join(folder, 'hotkeys.json')
})
afterEach(() => rmSync(folder, { recursive: true }))

const shortcuts = { register: vi.fn(async () => true), unregister: vi.fn(), unregisterAll: vi.fn() }
function setUp() {
  const widget = { syncHotkeys: vi.fn(), syncPushToTalkSuspended: vi.fn() }
  const broadcast = vi.fn()
  const platform = { app: { onBeforeQuit: vi.fn() }, shortcuts } as unknown as HotkeysDeps['platform']
  const hotkeys = createGlobalHotkeys({
    stored: createStoredHotkeys(file),
    platform,
    toggleRecording: vi.fn(),
    broadcast,
    widget,
    syncFnKey: vi.fn(async () => {}),
  })
  return { hotkeys, widget, broadcast }
}

describe('the hotkeys', () => {
  it.each([
    ['nothing', '', 'Double+Fn', 'Fn'],
    ['no primary key', '{"pushToTalkHotKey":"F13"}', 'Double+Fn', 'Fn'],
    ['an unknown talk key', '{"primaryHotKey":" A+B ","pushToTalkHotKey":"X"}', 'A+B', 'Fn'],
  ])('are read from a file with %s', (_, content, primaryHotKey, pushToTalkHotKey) => {
    // An empty file is not valid JSON and gives the defaults. Without a primary key the whole pair
    // is dropped, so the valid `F13` is lost too. An unknown talk key falls back alone, and the
    // primary key is kept, trimmed.
    writeFileSync(file, content)
    expect(setUp().hotkeys.getCurrentHotkeys()).toEqual({ primaryHotKey, pushToTalkHotKey })
  })

  it('survive two changes at once', async () => {
    const { hotkeys, widget } = setUp()
    // Each patch names one key and takes the other from the file. Unless the second waits for the
    // first write, it would put the old talk key back.
    await Promise.all([
      hotkeys.updateGlobalHotkeys({ pushToTalkHotKey: 'RightCommand' }),
      hotkeys.updateGlobalHotkeys({ primaryHotKey: 'Single+F13' }),
    ])
    const both = { primaryHotKey: 'Single+F13', pushToTalkHotKey: 'RightCommand' }
    expect(JSON.parse(readFileSync(file, 'utf8'))).toEqual(both)
    expect(widget.syncHotkeys).toHaveBeenLastCalledWith(both)
  })

  it('are registered only when the widget cannot watch them', async () => {
    const { hotkeys, widget } = setUp()
    // Modifiers alone are left to the widget, while the combination with Space further down needs
    // a global shortcut.
    await hotkeys.updateGlobalHotkeys({ primaryHotKey: 'Command+Shift' })
    expect(shortcuts.register).not.toHaveBeenCalled()
    await hotkeys.updateGlobalHotkeys({ primaryHotKey: 'Ctrl+Shift+Space' })
    expect(shortcuts.register).toHaveBeenCalledOnce()
    hotkeys.pauseGlobalHotkeys()
    expect(shortcuts.unregister).toHaveBeenCalledWith('Ctrl+Shift+Space')
    // Resuming applies the current pair anew, hence the second registration.
    hotkeys.resumeGlobalHotkeys()
    expect(shortcuts.register).toHaveBeenCalledTimes(2)
    // The widget is told in microtasks. Giving way once lets both run, in the order they were
    // queued.
    await Promise.resolve()
    expect(widget.syncPushToTalkSuspended.mock.calls).toEqual([[true], [false]])
  })
})

describe("the system's own use of Fn", () => {
  /** The system's preference, behind a stand-in for its tool. */
  let preference: string | null
  const notifications = { isSupported: () => true, show: vi.fn() }
  // Each call builds a new instance on the same state file, as after a restart.
  const sync = () =>
    createFnPreference({
      platform: { can: { fnPreference: true }, notifications } as unknown as FnPreferenceDeps['platform'],
      statePath: join(folder, 'fn-key-behavior.json'),
      // Reading fails when there is no preference, a write keeps its last argument, and what
      // remains is the delete.
      runTool: async (_tool, [verb, ...rest]) => {
        if (verb === 'read') return { ok: preference !== null, output: preference ?? '' }
        preference = verb === 'write' ? (rest.at(-1) as string) : null
        return { ok: true, output: '' }
      },
    })

  // The last column counts notices. With `0` already set, taking the key changes nothing and stays
  // silent, so the one notice comes from giving it back.
  it.each([
    ['another use', '2', '2', 2],
    ['no preference', null, null, 2],
    ['none already', '0', '0', 1],
  ])('is switched off while Fn is the talk key, and %s comes back', async (_, before, after, notices) => {
    preference = before
    const syncFnKey = sync()
    // The second run must find the override recorded. Otherwise it would read the first run's `0`
    // as the user's choice, and `2` would never come back.
    await Promise.all([syncFnKey('Fn'), syncFnKey('Fn')])
    expect(preference).toBe('0')
    await sync()('F13')
    expect(preference).toBe(after)
    expect(notifications.show).toHaveBeenCalledTimes(notices)
  })
})
