// What the runtime, or the main window's page, reports of the widget's state, and what the widget is told then. Pure.

import type { UserHotkeys } from '../../../shared/hotkeys/vocabulary'
import { WIDGET_BRIDGE_CHANNELS } from './channels'
import type { MessageToWidget, StateReport, ToWidget } from './messages'
import {
  resolveSnapshot,
  type StoredSettings,
  toOverlay,
  toRecordingPatch,
  toReviewPatch,
  toShellState,
  type WidgetSnapshot,
} from './snapshot'

const {
  STATE_CHANGED,
  SHELL_STATE_CHANGED,
  RECORDING_PATCH,
  REVIEW_PATCH,
  OVERLAY_PATCH,
  HOST_SELECTION_CHANGED,
} = WIDGET_BRIDGE_CHANNELS

/** What the runtime alone decides while it is active; the main window's reports on these are ignored then. */
export const RUNTIME_OWNED_STATE_CHANNELS: readonly string[] = [
  STATE_CHANGED,
  SHELL_STATE_CHANGED,
  RECORDING_PATCH,
  REVIEW_PATCH,
  OVERLAY_PATCH,
]

/** A report's fields replace those it names; all others keep their values. */
export function mergeReport(
  current: Partial<WidgetSnapshot> | null,
  { channel, payload }: StateReport,
  settings: StoredSettings,
  hotkeys: UserHotkeys,
): WidgetSnapshot {
  const fields = RUNTIME_OWNED_STATE_CHANNELS.includes(channel) ? payload : {}
  return resolveSnapshot({ ...current, ...fields }, settings, hotkeys)
}

/** What the widget is told after a report, or null when the report does not concern it. */
export function projectReport(
  snapshot: WidgetSnapshot,
  { channel, payload }: StateReport,
): MessageToWidget | null {
  switch (channel) {
    case STATE_CHANGED:
      return { channel, payload: snapshot }
    case SHELL_STATE_CHANGED:
      return { channel, payload: toShellState(snapshot) }
    case RECORDING_PATCH:
      return { channel, payload: toRecordingPatch(snapshot) }
    case REVIEW_PATCH:
      return { channel, payload: toReviewPatch(snapshot) }
    case OVERLAY_PATCH: {
      const { pasteToneUpdate = null } = (payload ?? {}) as { pasteToneUpdate?: boolean | null }
      return { channel, payload: { ...toOverlay(snapshot), pasteToneUpdate } }
    }
    case HOST_SELECTION_CHANGED:
      return { channel, payload: payload as ToWidget['host-selection-changed'] }
    default:
      return null
  }
}
