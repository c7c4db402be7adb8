import type { NotificationName } from '../main/ipc/notifications'
import type { Endpoint } from './endpoint'

/** Notifications that any component of the page may follow as events of its window. */
const RELAYS: [channel: NotificationName, event: string][] = [
  ['widget-hotkey', 'wembrix:widget-hotkey'],
  ['hotkeys-updated', 'wembrix:hotkeys-updated'],
  ['permissions-updated', 'wembrix:permissions-updated'],
  ['query-invalidate', 'wembrix:query-invalidate'],
  ['history-changed', 'wembrix:app-db-history-changed'],
  ['update-status', 'wembrix:update-status'],
  ['push-to-talk-captured', 'wembrix:push-to-talk-captured'],
  ['local-stt:mode-changed', 'local-transcription:mode-changed'],
]

export function installRelays({ on }: Pick<Endpoint, 'on'>, target: EventTarget): void {
  for (const [channel, event] of RELAYS) {
    on(channel, (detail) => target.dispatchEvent(new CustomEvent(event, { detail })))
  }
}
