// Which program the user is in: the words go there, and their style depends on it.

import { applicationName } from '../../../gjs/x11/applications'
import { type ActiveWindow, activeWindow } from './active-window'
import { browserName, hostnameOf, tabTitle } from './browsers'
import { readPageUrl } from './page'

type FrontmostContext =
  | { success: false }
  | {
      success: true
      name: string
      bundleId: string
      windowTitle: string | null
      url: string | null
      isBrowser: boolean
      browserName: string | null
      tabTitle: string | null
      hostname: string | null
      timestamp: string
    }

/** A browser that tells no address is searched in vain, which costs time, so it is not searched every second. */
const ASK_AGAIN_MS = 10_000

export function createFrontmost({ ownPid }: { ownPid: number }) {
  let front: ActiveWindow | null = null
  let page: { key: string; url: string | null; readAt: number } = { key: '', url: null, readAt: 0 }

  /** While someone writes in a field of the widget, the program behind it stays in front. */
  function window(): ActiveWindow | null {
    const active = activeWindow()
    if (active?.pid !== ownPid) front = active
    return front
  }

  function read(): FrontmostContext {
    const active = window()
    if (!active) return { success: false }
    const { windowClass, title } = active
    const browser = browserName(windowClass)
    const url = browser ? pageUrl(active) : null
    return {
      success: true,
      name: applicationName(windowClass),
      bundleId: windowClass,
      windowTitle: title || null,
      url,
      isBrowser: browser !== null,
      browserName: browser,
      tabTitle: browser && tabTitle(title, browser),
      hostname: hostnameOf(url),
      timestamp: new Date().toISOString(),
    }
  }

  /** The core asks every second while a take runs: another page nearly always has another title. */
  function pageUrl({ id, pid, title }: ActiveWindow): string | null {
    const key = `${id} ${title}`
    const known = page.key === key && (page.url !== null || Date.now() - page.readAt < ASK_AGAIN_MS)
    if (pid && !known) page = { key, url: readPageUrl(pid), readAt: Date.now() }
    return page.url
  }

  return { read, window }
}
