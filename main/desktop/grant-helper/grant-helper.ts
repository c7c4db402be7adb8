// Where accessibility is granted by adding the application to a list of the system's settings, this shows its
// icon below that list, ready to be dragged into it, and watches for the grant.

import { basename, dirname } from 'node:path'
import type { AppWindow, Platform, Point } from '../../../platform'
import { escapeHtml } from '../../../shared/text/html'
import type { RunTool } from '../tools'
import { buildHelperHtml, DRAG_ICON_SIZE, DRAG_SIGNAL, HELPER_HEIGHT, HELPER_WIDTH } from './page'

const HELPER_BOTTOM_MARGIN = 96
/** The icon and a little around it: only there does the overlay take the mouse. */
const ICON_HIT_BOX = { left: 6, top: HELPER_HEIGHT - 118, right: 118, bottom: HELPER_HEIGHT - 6 }
const HIT_TEST_INTERVAL_MS = 50
const GRANT_POLL_INTERVAL_MS = 500
/**
 * Five minutes, measured from the latest call that started the polling.
 */
const GRANT_POLL_TIMEOUT_MS = 300_000
const SETTINGS_CLOSE_DELAY_MS = 600
const FOCUS_AFTER_DROP_DELAY_MS = 300

/**
 * Waits until the lowest bit of the pressed buttons, the left one, is clear. With 1200 rounds of
 * 0.05 seconds it stops after about a minute even if the button stays down.
 */
const WAIT_FOR_MOUSE_UP = `use framework "AppKit"
repeat 1200 times
  if ((current application's NSEvent's pressedMouseButtons()) as integer) mod 2 is 0 then exit repeat
  delay 0.05
end repeat`

interface GrantHelperDeps {
  platform: Pick<Platform, 'can' | 'app' | 'windows' | 'screen' | 'images' | 'permissions'>
  runTool: RunTool
  executable: string
  parentPid: number
}

/** The outermost application bundle that a command path lies in. */
const bundleOf = (command: string): string | undefined => /^(.*?\.app)\//.exec(command)?.[1]

/**
 * The functions inside share one overlay, one poll timer and one cached bundle path, so a process
 * should keep a single helper for these guards to work.
 */
export function createGrantHelper({ platform, runTool, executable, parentPid }: GrantHelperDeps) {
  let overlay: AppWindow | null = null
  // Covers the awaits in `openOverlay` before `overlay` is set. Without it two quick calls would
  // both see no overlay and open two windows.
  let opening = false
  let polling: NodeJS.Timeout | undefined
  // The promise itself is kept, so the process walk runs once even when a second caller comes
  // before it has ended.
  let bundlePath: Promise<string> | undefined

  /** In development the system lists the program that the checkout was started from, such as a terminal. */
  async function findLaunchingAppBundle(own: string): Promise<string | null> {
    let found: string | null = null
    // Climbs from parent to parent and lets later finds replace earlier ones, so the topmost
    // foreign bundle wins. It ends at process 1, on a failed or empty answer, or when the parent
    // is not a number.
    for (let pid = parentPid; pid > 1; ) {
      const { ok, output } = await runTool('ps', ['-o', 'ppid=,comm=', '-p', String(pid)])
      // A path may hold spaces, as in `My Terminal.app`, so the words after the parent id are
      // joined again.
      const [parent, ...command] = output.trim().split(/\s+/)
      if (!ok || !parent) break
      const bundle = bundleOf(command.join(' '))
      if (bundle && bundle !== own) found = bundle
      pid = Number(parent)
    }
    return found
  }

  function getAppBundlePath(): Promise<string> {
    // Three steps up from `/dev/App.app/Contents/MacOS/App` is `/dev/App.app`.
    const own = dirname(dirname(dirname(executable)))
    bundlePath ??= platform.app.isPackaged
      ? Promise.resolve(own)
      : findLaunchingAppBundle(own).then((launcher) => launcher ?? own)
    return bundlePath
  }

  const showSettings = () => void runTool('open', ['-b', 'com.apple.systempreferences'])

  // Brings the settings forward as the drop target, then starts the wait for the mouse button
  // before handing over the drag. When the wait ends, the settings are brought forward once more
  // after 300 ms.
  function startDrag(window: AppWindow, file: string, image: string): void {
    showSettings()
    void runTool('osascript', ['-e', WAIT_FOR_MOUSE_UP]).then(() =>
      setTimeout(showSettings, FOCUS_AFTER_DROP_DELAY_MS),
    )
    window.startFileDrag({ file, image })
  }

  /** Lets the mouse through everywhere but over the icon; returns how to stop. */
  function letMouseThrough(window: AppWindow): () => void {
    let over = false
    window.setIgnoreMouse(true)
    // A window that ignores the mouse can't notice the cursor arriving, so the position is polled.
    // The window is told only when the answer changes.
    const timer = setInterval(async () => {
      const cursor = await platform.screen.cursor()
      const isOver = isInHitBox(cursor, window.getBounds())
      if (isOver === over) return
      over = isOver
      window.setIgnoreMouse(!over)
    }, HIT_TEST_INTERVAL_MS)
    return () => clearInterval(timer)
  }

  async function openOverlay(): Promise<void> {
    const bundle = await getAppBundlePath()
    const icon = (await platform.images.ofFile(bundle, 256)) ?? ''
    // If the smaller picture can't be had, the drag uses the large one, or the empty string when
    // that is missing too.
    const image = (await platform.images.ofFile(bundle, DRAG_ICON_SIZE)) ?? icon
    const area = await platform.screen.workArea(await platform.screen.cursor())
    const window = platform.windows.create({
      title: '',
      width: HELPER_WIDTH,
      height: HELPER_HEIGHT,
      frame: 'none',
      resizable: false,
      maximizable: false,
      panel: true,
    })
    overlay = window
    // Centred near the bottom of the work area. For an area of 1440 by 900 at 0, 0 this gives x =
    // 610 and y = 604.
    window.setBounds({
      x: Math.round(area.x + (area.width - HELPER_WIDTH) / 2),
      y: Math.round(area.y + area.height - HELPER_HEIGHT - HELPER_BOTTOM_MARGIN),
      width: HELPER_WIDTH,
      height: HELPER_HEIGHT,
    })
    const stopHitTest = letMouseThrough(window)
    // Attached before `load`, so that no title set by the page is missed.
    window.page.onTitleChanged((title) => {
      if (title.startsWith(DRAG_SIGNAL)) startDrag(window, bundle, image)
    })
    window.onClosed(() => {
      stopHitTest()
      // The comparison keeps a late close of an old window from clearing a newer one.
      if (overlay === window) overlay = null
    })
    window.onReadyToShow(() => window.showInactive())
    window.load({ html: buildHelperHtml(icon, escapeHtml(basename(bundle, '.app'))) })
  }

  function closeAccessibilityDragHelper(): void {
    overlay?.destroy()
    overlay = null
  }

  // An error while asking counts as not granted, so the polling goes on.
  function isTrusted(): boolean {
    try {
      return platform.permissions.isTrustedForAccessibility()
    } catch {
      return false
    }
  }

  // Replaces a running poll: the newest callback is the one called, and the time limit starts
  // again.
  function startGrantPolling(onGranted: () => void): void {
    clearInterval(polling)
    const startedAt = Date.now()
    polling = setInterval(() => {
      // The grant is looked at before the limit, so one that is found on the last tick still
      // counts.
      const granted = isTrusted()
      if (!granted && Date.now() - startedAt <= GRANT_POLL_TIMEOUT_MS) return
      clearInterval(polling)
      if (granted) onGranted()
      closeAccessibilityDragHelper()
      if (!granted) return
      // After a grant the settings are closed a little later, under both the newer and the older
      // name macOS gives them, and the application takes the focus. A timeout leaves them open.
      setTimeout(() => {
        void runTool('killall', ['System Settings', 'System Preferences'])
        platform.app.focus()
      }, SETTINGS_CLOSE_DELAY_MS)
    }, GRANT_POLL_INTERVAL_MS)
  }

  return {
    async showAccessibilityDragHelper(onGranted: () => void): Promise<void> {
      if (!platform.can.grantHelper) return
      // Comes before the two guards below, so a repeated call still gets its callback registered
      // while the overlay is opening or already there.
      startGrantPolling(onGranted)
      if (opening) return
      if (overlay) return overlay.showInactive()
      opening = true
      try {
        await openOverlay()
      } finally {
        opening = false
      }
    },
  }
}

/**
 * Compares the cursor with the box in window coordinates. The icon covers 18 to 106 across and 94
 * to 182 down, and the box adds 12 pixels on each side.
 */
export function isInHitBox(cursor: Point, window: Point): boolean {
  const x = cursor.x - window.x
  const y = cursor.y - window.y
  return (
    x >= ICON_HIT_BOX.left && x <= ICON_HIT_BOX.right && y >= ICON_HIT_BOX.top && y <= ICON_HIT_BOX.bottom
  )
}
