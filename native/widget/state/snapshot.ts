// What the core has told the widget to show, as one record.

export interface ToneOption {
  id: string
  label: string
  description: string
}

export interface Snapshot {
  widgetInteractionMode: 'off' | 'only_bubble' | 'only_bubble_everywhere'
  bubbleEnabled: boolean
  phase: 'idle' | 'recording'
  toneOptions: ToneOption[]
  activeToneId: string
  toneLabel: string
  audioLevel: number
  audioSamples: number[]
  isProcessing: boolean
  hotkeyLabel: string
  primaryHotKey: string
  pushToTalkHotKey: string
  pushToTalkSuspended: boolean
  toast: string | null
  pasteText: string | null
  pasteFooterText: string | null
  pasteActionLabel: string | null
  pasteActionSection: string | null
  pastePersist: boolean | null
  pasteDismissAfterMs: number | null
  pasteToneOptions: ToneOption[] | null
  pasteActiveToneId: string | null
  pasteReminderMode: boolean | null
  pasteCreditsVariant: string | null
  pasteCreditsNote: string | null
  pasteUndoActionId: string | null
  widgetPlacement: 'left' | 'right'
  widgetVisibilityMode: 'always_visible' | 'active_only' | 'edge_peek'
  pauseMediaWhileRecording: boolean
  widgetMode: 'pro' | 'everyday'
  proModeLocked: boolean
  dictationBlocked: boolean
  everydayAvailable: boolean
}

const STATE_CHANNELS = new Set([
  'widget-bridge:state-changed',
  'widget-bridge:shell-state-changed',
  'widget-bridge:recording-patch',
  'widget-bridge:review-patch',
  'widget-bridge:overlay-patch',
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
  if (channel === 'widget-bridge:state-changed') return payload as unknown as Snapshot
  return current && { ...current, ...payload }
}
