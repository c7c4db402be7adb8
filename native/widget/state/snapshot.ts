// What the core has told the widget to show, as one record.

import type { WidgetSnapshot, WidgetTone } from '../../../main/desktop/widget/snapshot'
import type { Message } from '../lines'

export type Snapshot = WidgetSnapshot
export type ToneOption = WidgetTone

const STATE_CHANNELS = [
  'state-changed',
  'shell-state-changed',
  'recording-patch',
  'review-patch',
  'overlay-patch',
] as const
export type StateMessage = Extract<Message, { channel: (typeof STATE_CHANNELS)[number] }>

export const isStateMessage = (message: Message): message is StateMessage =>
  (STATE_CHANNELS as readonly string[]).includes(message.channel)

/**
 * The full state replaces everything, a patch only the fields that it carries. Nothing is known, and nothing
 * may be shown, before the first full state: a patch that comes earlier is dropped.
 */
export function mergeState(current: Snapshot | null, { channel, payload }: StateMessage): Snapshot | null {
  if (channel === 'state-changed') return payload
  return current && { ...current, ...payload }
}
