import type {
  DEEP_LINK_CHANNELS,
  DICTATION_CHANNELS,
  DICTATION_RUNTIME_CHANNELS,
  DICTIONARY_CORRECTION_CHANNELS,
  LOCAL_STT_CHANNELS,
} from './channels'
import type {
  CreditBalanceState,
  DictationRuntimeEvent,
  DictationRuntimeStatusPatch,
  DictationStatePatch,
  DownloadProgress,
  ModelReady,
  Newcomer,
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
  isRefused?: boolean
}

/** Text pasted into another app that the user then changed there. */
export interface PasteEdit {
  original: string
  edited: string
  appBundleId: string
}

/** What the core tells its windows, unasked and unanswered: the values that travel with each name. */
export interface Notifications {
  'widget-hotkey': [command: WidgetCommand]
  'hotkeys-updated': [hotkeys: UserHotkeys]
  'permissions-updated': [permissions: PermissionsSnapshot]
  'query-invalidate': [change: { queryKeys: unknown[] }]
  'history-changed': []
  'auth-newcomer': [newcomer: Newcomer]
  'update-status': [status: UpdateStatus & { lastCheckedAt: string | null }]
  'push-to-talk-captured': [capture: { token: string }]
  [DEEP_LINK_CHANNELS.STYLE_SHARE]: [link: { shareId: string }]
  [DICTATION_CHANNELS.STATE]: [patch: DictationStatePatch]
  [DICTATION_RUNTIME_CHANNELS.STATUS]: [patch: DictationRuntimeStatusPatch]
  [DICTATION_RUNTIME_CHANNELS.CREDIT_BALANCE]: [balance: CreditBalanceState]
  [DICTATION_RUNTIME_CHANNELS.EVENT]: [event: DictationRuntimeEvent]
  [LOCAL_STT_CHANNELS.DOWNLOAD_PROGRESS]: [progress: DownloadProgress]
  [LOCAL_STT_CHANNELS.MODEL_READY]: [ready: ModelReady]
  [LOCAL_STT_CHANNELS.TOKEN]: [token: string]
  [LOCAL_STT_CHANNELS.STREAM_UPDATE]: [update: StreamUpdate]
  [LOCAL_STT_CHANNELS.ERROR]: [message: string]
  [LOCAL_STT_CHANNELS.MODE_CHANGED]: [change: { mode: TranscriptionMode }]
  [DICTIONARY_CORRECTION_CHANNELS.PASTE_EDITED]: [edit: PasteEdit]
  [DICTIONARY_CORRECTION_CHANNELS.OWN_WINDOW_PASTE]: [paste: { text: string }]
}
export type NotificationName = keyof Notifications

/** What the main window tells the core without waiting for an answer. */
export interface PageMessages {
  /** A state of the widget that onboarding or the tour stages: a widget channel and its payload. */
  'widget-bridge:state-report': [message: { channel: string; payload?: unknown }]
}
export type PageMessageName = keyof PageMessages
