// This script runs in the window before the page's own code, anew at each load.

import type { PageMessages } from '../main/ipc/notifications'
import { createAuthClient } from './auth-client'
import { type Conveyor, createConveyor } from './conveyor'
import { createEndpoint } from './endpoint'
import { installRelays } from './relays'

export type { AuthUser, BrowserSignIn } from './auth-client'
export type { Conveyor } from './conveyor'

type WidgetStateReport = PageMessages['widget-bridge:state-report'][0]
interface WidgetBridgeIpc {
  /** Shows a state in the widget that no take has led to, as onboarding does. There is no answer. */
  sendMessage(message: WidgetStateReport): void
}

declare global {
  // The auth client's functions are missing where the page runs without the core.
  interface Window extends Partial<ReturnType<typeof createAuthClient>> {
    conveyor: Conveyor
    widgetBridgeIpc: WidgetBridgeIpc
    /** What is printed on the key that stands for Fn. */
    WEMBRIX_FN_KEY?: string
  }
}

declare const bridgeData: {
  /** The address at which the core waits for this load of the page, and for no other. */
  address: string
  settings: unknown
  fnKey: string
}

Object.assign(window, { WEMBRIX_SETTINGS: bridgeData.settings, WEMBRIX_FN_KEY: bridgeData.fnKey })
// The web engine's network process has died, and the page's storage and sockets with it. Only a new load has them
// again.
const endpoint = createEndpoint(bridgeData.address, () => location.reload())
const conveyor = createConveyor(endpoint)
const widgetBridgeIpc: WidgetBridgeIpc = {
  sendMessage: (message) => endpoint.post('widget-bridge:state-report', message),
}

for (const group of Object.values(conveyor)) Object.freeze(group)
for (const [name, value] of Object.entries({ conveyor, widgetBridgeIpc, ...createAuthClient(endpoint) })) {
  Object.defineProperty(window, name, { value: Object.freeze(value), enumerable: true })
}
installRelays(endpoint, window)
