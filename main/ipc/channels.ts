// The names of the channels whose family puts its name in front. Whoever writes one out is checked against these.

export const LOCAL_STT_CHANNELS = {
  SET_MODE: 'local-stt:set-mode',
  SET_SELECTED_MODEL: 'local-stt:set-selected-model',
  LOAD_MODEL: 'local-stt:load-model',
  DELETE_MODEL_CACHE: 'local-stt:delete-model-cache',
  TRANSCRIBE: 'local-stt:transcribe',
  START_STREAM: 'local-stt:start-stream',
  STREAM_AUDIO: 'local-stt:stream-audio',
  STOP_STREAM: 'local-stt:stop-stream',
  CANCEL_STREAM: 'local-stt:cancel-stream',
  GET_STATUS: 'local-stt:get-status',
  ANY_MODEL_CACHED: 'local-stt:any-model-cached',
  // Sent by the core, without an answer.
  DOWNLOAD_PROGRESS: 'local-stt:download-progress',
  MODEL_READY: 'local-stt:model-ready',
  TOKEN: 'local-stt:token',
  STREAM_UPDATE: 'local-stt:stream-update',
  ERROR: 'local-stt:error',
  MODE_CHANGED: 'local-stt:mode-changed',
} as const

/**
 * `as const` keeps each value a literal type, which is what lets `STATE` serve as a key of
 * `Notifications`. The registration of the handlers writes 'dictation:state' out by hand, so a
 * rename here has to be made there too.
 */
export const DICTATION_CHANNELS = {
  START: 'dictation:start',
  STOP: 'dictation:stop',
  CANCEL: 'dictation:cancel',
  RESET: 'dictation:reset',
  PREPARE: 'dictation:prepare',
  GET_CAPTURED_AUDIO: 'dictation:get-captured-audio',
  RELEASE_CAPTURED_AUDIO: 'dictation:release-captured-audio',
  // Sent by the core, without an answer.
  STATE: 'dictation:state',
} as const

/**
 * The last three are keys of `Notifications` and travel from the core to a page. `STATUS` carries
 * a patch, to be laid over what the page already holds, while `CREDIT_BALANCE` carries a balance
 * state.
 */
export const DICTATION_RUNTIME_CHANNELS = {
  HOST_READY: 'dictation-runtime:host-ready',
  HOST_GONE: 'dictation-runtime:host-gone',
  SET_ONBOARDING_HOLD: 'dictation-runtime:set-onboarding-hold',
  SET_TOUR_STATE: 'dictation-runtime:set-tour-state',
  SHOW_WIDGET_TOAST: 'dictation-runtime:show-widget-toast',
  SHOW_WIDGET_ACTION_CARD: 'dictation-runtime:show-widget-action-card',
  NOTIFY_DATA_CHANGED: 'dictation-runtime:notify-data-changed',
  APPLY_CREDIT_DEDUCTION: 'dictation-runtime:apply-credit-deduction',
  SET_PREFERRED_AUDIO_INPUT: 'dictation-runtime:set-preferred-audio-input',
  MIGRATE_CREDITS_NUDGE_LATCHES: 'dictation-runtime:migrate-credits-nudge-latches',
  DEV_SHOW_CREDITS_CARD: 'dictation-runtime:dev-show-credits-card',
  // Sent by the core, without an answer.
  STATUS: 'dictation-runtime:status',
  CREDIT_BALANCE: 'dictation-runtime:credit-balance',
  EVENT: 'dictation-runtime:event',
} as const

/**
 * None of these is a key of `Notifications`, so the typed `send` of a page link doesn't accept
 * them.
 */
export const RESCUE_STORE_CHANNELS = {
  SAVE: 'rescue-store:save',
  LIST: 'rescue-store:list',
  GET: 'rescue-store:get',
  DELETE: 'rescue-store:delete',
  CLEAR: 'rescue-store:clear',
  PURGE_SILENT: 'rescue-store:purge-silent',
  IMPORT: 'rescue-store:import',
  PURGE_LEGACY_INDEXEDDB: 'rescue-store:purge-legacy-indexeddb',
} as const

/**
 * Goes out with the `shareId` and no other part of the link.
 */
export const DEEP_LINK_CHANNELS = { STYLE_SHARE: 'deep-link:style-share' } as const

/**
 * Both travel from the core to its windows. `PASTE_EDITED` carries the text before and after the
 * edit along with the app's bundle id, `OWN_WINDOW_PASTE` just the pasted text.
 */
export const DICTIONARY_CORRECTION_CHANNELS = {
  PASTE_EDITED: 'dictionary-correction:paste-edited',
  OWN_WINDOW_PASTE: 'dictionary-correction:own-window-paste',
} as const
