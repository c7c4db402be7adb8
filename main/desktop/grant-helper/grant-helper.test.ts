/*
 * Runs the grant helper against the in-memory platform, with fake timers and a recorder in place
 * of the system's tools. `setUp` builds a new helper, tool list and callback for each test that
 * needs them, so no overlay or poll carries over. The tests push the helper along through platform
 * state, page titles and the clock, then look at the windows, the recorded tools and the callback.
 * The hit box is checked on its own as a pure function.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { createMemoryPlatform } from '../../../platform/memory'
import { createGrantHelper, isInHitBox } from './grant-helper'

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

/** A shell, in a terminal, in an editor. */
const PROCESSES: Record<string, string> = {
  50: '40 /bin/zsh',
  40: '30 /Applications/My Terminal.app/Contents/MacOS/Terminal',
  30: '1 /Applications/Editor.app/Contents/Helper.app/Contents/MacOS/Helper',
}

function setUp() {
  const platform = createMemoryPlatform({ name: 'darwin', can: { grantHelper: true } })
  platform.state.accessibility = false
  const tools: string[] = []
  const helper = createGrantHelper({
    platform,
    executable: '/dev/App.app/Contents/MacOS/App',
    parentPid: 50,
    // The last `ps` argument is the process id. Starting at 50, the walk passes the shell, meets
    // the terminal's bundle at 40 and the editor's at 30, and ends at 1, so the editor is offered.
    runTool: async (tool, args) => {
      tools.push(tool)
      return { ok: true, output: tool === 'ps' ? (PROCESSES[args.at(-1) as string] ?? '') : '' }
    },
  })
  return { platform, tools, helper, onGranted: vi.fn() }
}

it('offers the program that the checkout was started from, once, until the grant arrives', async () => {
  const { platform, tools, helper, onGranted } = setUp()
  // The second call arrives while the first is still opening its window. It must not open another,
  // yet it restarts the polling.
  await Promise.all([
    helper.showAccessibilityDragHelper(onGranted),
    helper.showAccessibilityDragHelper(onGranted),
  ])
  expect(platform.windows.all()).toHaveLength(1)
  expect(platform.page()?.content).toMatchObject({ html: expect.stringContaining('alt="Editor"') })

  platform.pageEvents.changesTitle('wembrix-drag:1')
  expect(tools).toContain('osascript')

  platform.state.accessibility = true
  await vi.advanceTimersByTimeAsync(500)
  expect(onGranted).toHaveBeenCalledOnce()
  expect(platform.windows.all()).toHaveLength(0)
  await vi.advanceTimersByTimeAsync(600)
  expect(tools.at(-1)).toBe('killall')
})

it('gives up after five minutes', async () => {
  const { platform, helper, onGranted } = setUp()
  await helper.showAccessibilityDragHelper(onGranted)
  // At exactly 300,000 ms the poll still waits, because the limit is inclusive. The next tick, at
  // 300,500 ms, closes the overlay.
  await vi.advanceTimersByTimeAsync(300_000)
  expect(platform.windows.all()).toHaveLength(1)
  await vi.advanceTimersByTimeAsync(500)
  expect(platform.windows.all()).toHaveLength(0)
  expect(onGranted).not.toHaveBeenCalled()
})

it('takes the mouse over the icon only', () => {
  // With the window at 100, 100 the box runs from 106 to 218 across and from 182 to 294 down,
  // edges included.
  const window = { x: 100, y: 100 }
  expect(
    [
      { x: 106, y: 182 },
      { x: 218, y: 294 },
      { x: 105, y: 200 },
      { x: 150, y: 181 },
    ].map((cursor) => isInHitBox(cursor, window)),
  ).toEqual([true, true, false, false])
})
