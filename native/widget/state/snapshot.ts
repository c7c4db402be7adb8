// What the core has told the widget to show, as one record.

import type { WidgetSnapshot, WidgetTone } from '../../../main/desktop/widget/snapshot'

export type Snapshot = WidgetSnapshot
export type ToneOption = WidgetTone

const STATE_CHANNELS = new Set([
  'state-changed',
  'shell-state-changed',
  'recording-patch',
  'review-patch',
  'overlay-patch',
])

export const isStateChannel = (channel: string): boolean => STATE_CHANNELS.has(channel)

/**
 * The full state replaces everything, a patch only the fields that it carries. Nothing is known, and nothing
 * may be shown, before the first full state: a patch that comes earlier is dropped.
 */
export function mergeState(
  current: Snapshot | null,
  channel: string,
  payload: Record<string, unknown> = {},
): Snapshot | null {
  if (channel === 'state-changed') return payload as unknown as Snapshot
  return current && { ...current, ...payload }
}
