// Which application is in front, and which tab of a browser: the widget knows, the core asks.

import { pageOf, withoutKeys } from '../../../shared/address'
import type { DesktopPlatform, FocusedApp } from '../../ipc/schemas'
import { WIDGET_BRIDGE_CHANNELS } from './channels'
import type { FrontmostContext, MessageToWidget } from './messages'

interface FrontmostDeps {
  isRunning(): boolean
  send(message: MessageToWidget): void
  platform: DesktopPlatform
}

/** Leaves only the page of each web address, in titles too: browsers show the address where a title is missing. */
const withPageOnly = ({ url, windowTitle, tabTitle, ...context }: FrontmostContext): FrontmostContext => ({
  ...context,
  url: url && pageOf(url),
  windowTitle: windowTitle && withoutKeys(windowTitle),
  tabTitle: tabTitle && withoutKeys(tabTitle),
})

export type Frontmost = ReturnType<typeof createFrontmost>

export function createFrontmost({ isRunning, send, platform }: FrontmostDeps) {
  const pending = new Map<string, (context: FrontmostContext | null) => void>()
  let counter = 0

  function getContext(timeoutMs = 1500): Promise<FrontmostContext | null> {
    if (!isRunning()) return Promise.resolve(null)
    const requestId = `frontmost-${Date.now()}-${++counter}`
    return new Promise((resolve) => {
      const finish = (context: FrontmostContext | null) => {
        clearTimeout(timer)
        pending.delete(requestId)
        resolve(context)
      }
      const timer = setTimeout(finish, timeoutMs, null)
      pending.set(requestId, finish)
      send({ channel: WIDGET_BRIDGE_CHANNELS.GET_FRONTMOST_CONTEXT, payload: { requestId } })
    })
  }

  return {
    getContext,
    /** The widget's answer; one that nobody waits for any more is ignored. */
    receive(context: FrontmostContext): void {
      pending.get(context.requestId)?.(context.success === true ? withPageOnly(context) : null)
    },
    /** Nobody waits for a widget that was stopped. */
    abandon(): void {
      for (const finish of [...pending.values()]) finish(null)
    },
    async getFocusedApp(): Promise<FocusedApp | null> {
      const context = await getContext()
      const name = typeof context?.name === 'string' ? context.name.trim() : ''
      const packageId = typeof context?.bundleId === 'string' ? context.bundleId.trim() : ''
      if (!context || (!name && !packageId)) return null
      return {
        name: name || packageId,
        packageId: packageId || null,
        windowTitle: context.windowTitle ?? null,
        url: context.url ?? null,
        platform,
        isBrowser: context.isBrowser === true,
        browserName: context.browserName ?? null,
        tabTitle: context.tabTitle ?? null,
        hostname: context.hostname ?? null,
        timestamp: context.timestamp ?? null,
      }
    },
  }
}
