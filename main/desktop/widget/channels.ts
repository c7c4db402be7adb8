// Every name that the core and the floating widget exchange. One JSON object a line: {channel, payload?}.

import type { FromWidget, OnTheLine, ToWidget } from './messages'

/** A line as it comes from another program: nothing in it is certain. */
export interface WidgetBridgeMessage {
  channel: string
  payload?: unknown
}

type Unused = 'show-widget' | 'hide-widget' | 'recording-started' | 'recording-stopped' | 'paste-ready'

export const WIDGET_BRIDGE_CHANNELS = {
  // From the widget.
  REQUEST_STATE: 'widget-bridge:request-state',
  TOGGLE_RECORDING: 'widget-bridge:toggle-recording',
  START_RECORDING: 'widget-bridge:start-recording',
  STOP_RECORDING: 'widget-bridge:stop-recording',
  CANCEL_RECORDING: 'widget-bridge:cancel-recording',
  PUSH_TO_TALK_ARMED: 'widget-bridge:push-to-talk-armed',
  PUSH_TO_TALK_CAPTURED: 'widget-bridge:push-to-talk-captured',
  APPLY_TONE: 'widget-bridge:apply-tone',
  PASTE_TONE_CHANGE: 'widget-bridge:paste-tone-change',
  CARD_CLOSED: 'widget-bridge:card-closed',
  TOGGLE_MODE: 'widget-bridge:toggle-mode',
  TRANSCRIPTION_FEEDBACK: 'widget-bridge:transcription-feedback',
  CSAT_FEEDBACK: 'widget-bridge:csat-feedback',
  CSAT_DISMISSED: 'widget-bridge:csat-dismissed',
  NPS_FEEDBACK: 'widget-bridge:nps-feedback',
  NPS_DISMISSED: 'widget-bridge:nps-dismissed',
  OPEN_SETTINGS: 'widget-bridge:open-settings',
  OPEN_STYLES: 'widget-bridge:open-styles',
  OPEN_SETTINGS_OVERVIEW: 'widget-bridge:open-settings-overview',
  OPEN_DICTIONARY: 'widget-bridge:open-dictionary',
  OVERLAY_ACTION: 'widget-bridge:overlay-action',
  PLACEMENT_CHANGED: 'widget-bridge:placement-changed',
  PASTE_TEXT: 'widget-bridge:paste-text',
  PREVIEW_TONE: 'widget-bridge:preview-tone',
  FRONTMOST_CONTEXT_RESULT: 'widget-bridge:frontmost-context-result',
  SHOW_WIDGET: 'widget-bridge:show-widget',
  HIDE_WIDGET: 'widget-bridge:hide-widget',

  // To the widget. PASTE_RESULT goes both ways, and READ_SELECTION is asked by the widget.
  STATE_CHANGED: 'widget-bridge:state-changed',
  SHELL_STATE_CHANGED: 'widget-bridge:shell-state-changed',
  RECORDING_PATCH: 'widget-bridge:recording-patch',
  REVIEW_PATCH: 'widget-bridge:review-patch',
  OVERLAY_PATCH: 'widget-bridge:overlay-patch',
  HOST_SELECTION_CHANGED: 'widget-bridge:host-selection-changed',
  TOUR_HIGHLIGHT: 'widget-bridge:tour-highlight',
  PASTE_RESULT: 'widget-bridge:paste-result',
  READ_SELECTION: 'widget-bridge:read-selection',
  SELECTION_RESULT: 'widget-bridge:selection-result',
  GET_FRONTMOST_CONTEXT: 'widget-bridge:get-frontmost-context',
  SHOW_POST_PASTE_FEEDBACK: 'widget-bridge:show-post-paste-feedback',
  SHOW_CSAT_SURVEY: 'widget-bridge:show-csat-survey',
  SHOW_NPS_SURVEY: 'widget-bridge:show-nps-survey',
  PROCESSING_STARTED: 'widget-bridge:processing-started',
  PROCESSING_FINISHED: 'widget-bridge:processing-finished',
  ERROR: 'widget-bridge:error',
  RECORDING_STARTED: 'widget-bridge:recording-started',
  RECORDING_STOPPED: 'widget-bridge:recording-stopped',
  PASTE_READY: 'widget-bridge:paste-ready',

  // The microphone, which the widget holds.
  AUDIO_CAPTURE_START: 'widget-bridge:audio-capture-start',
  AUDIO_CAPTURE_STOP: 'widget-bridge:audio-capture-stop',
  AUDIO_CAPTURE_STARTED: 'widget-bridge:audio-capture-started',
  AUDIO_CAPTURE_ERROR: 'widget-bridge:audio-capture-error',
  AUDIO_CAPTURE_STOPPED: 'widget-bridge:audio-capture-stopped',
} as const satisfies Record<string, OnTheLine<keyof FromWidget | keyof ToWidget | Unused>>
