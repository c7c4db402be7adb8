import type {
  CreditBalanceState,
  DictationRuntimeEvent,
  DictationRuntimeStatusPatch,
  DictationStatePatch,
  DownloadProgress,
  ModelReady,
  PermissionsSnapshot,
  StreamUpdate,
  TranscriptionMode,
  UpdateState,
  UserHotkeys,
} from './schemas'

/** A gesture for the dictation runtime: its name, where it came from, and the action's own fields beside them. */
export interface WidgetCommand {
  action: string
  source?: 'native_widget' | 'tray' | 'window_api' | 'global_hotkey'
  nativeTrigger?: string
  [field: string]: unknown
}

export interface UpdateStatus {
  state: UpdateState
  /** The release, while one is on offer, ruled out or downloaded. */
  info?: { version?: string }
  progress?: { percent?: number }
  message?: string
}

/** Text pasted into another app that the user then changed there. */
export interface PasteEditedPayload {
  original: string
  edited: string
  appBundleId: string
}

/** Text inserted into a field of the main window itself. */
export interface OwnWindowPastePayload {
  text: string
}

/** What the core tells its windows, unasked and unanswered: the values that travel with each name. */
export interface Notifications {
  'widget-hotkey': [command: WidgetCommand]
  'hotkeys-updated': [hotkeys: UserHotkeys]
  'permissions-updated': [permissions: PermissionsSnapshot]
  'query-invalidate': [change: { queryKeys: unknown[] }]
  'history-changed': []
  'update-status': [status: UpdateStatus & { lastCheckedAt: string | null }]
  'push-to-talk-captured': [capture: { token: string }]
  'deep-link:style-share': [link: { shareId: string }]
  'dictation:state': [patch: DictationStatePatch]
  'dictation-runtime:status': [patch: DictationRuntimeStatusPatch]
  'dictation-runtime:credit-balance': [balance: CreditBalanceState]
  'dictation-runtime:event': [event: DictationRuntimeEvent]
  'local-stt:download-progress': [progress: DownloadProgress]
  'local-stt:model-ready': [ready: ModelReady]
  'local-stt:token': [token: string]
  'local-stt:stream-update': [update: StreamUpdate]
  'local-stt:error': [message: string]
  'local-stt:mode-changed': [change: { mode: TranscriptionMode }]
  'dictionary-correction:paste-edited': [edit: PasteEditedPayload]
  'dictionary-correction:own-window-paste': [paste: OwnWindowPastePayload]
}
export type NotificationName = keyof Notifications

/** What the main window tells the core without waiting for an answer. */
export interface PageMessages {
  /** A state of the widget that onboarding or the tour stages: a widget channel and its payload. */
  'widget-bridge:state-report': [message: { channel: string; payload?: unknown }]
}
export type PageMessageName = keyof PageMessages
