// All that the core and the floating widget tell one another: the name of each message, and what comes with it. Both
// programs are checked against these two lists. On the line every name begins with "widget-bridge:".

import type { TapToken } from '../../../shared/hotkeys/vocabulary'
import type { WidgetPlacement } from '../../../shared/settings/widget'
import type { Bounds } from '../text/addon-types'
import type {
  WidgetOverlay,
  WidgetRecordingPatch,
  WidgetReviewPatch,
  WidgetShellState,
  WidgetSnapshot,
} from './snapshot'

export interface FrontmostContext {
  requestId: string
  success: boolean
  name?: string
  bundleId?: string
  windowTitle?: string | null
  url?: string | null
  isBrowser?: boolean
  browserName?: string | null
  tabTitle?: string | null
  hostname?: string | null
  timestamp?: string | null
}

export interface PasteResult {
  /** The id that the widget gave its request; absent where it gave none. */
  requestId?: string
  success: boolean
  /** How the text was inserted. */
  method?: string
  error?: string
  /** The text could not be inserted, and waits on the clipboard. */
  clipboardOnly: boolean
  verified?: boolean
}

export interface FromWidget {
  'request-state': undefined
  'toggle-recording': undefined
  'start-recording': {
    nativeTrigger?: 'fn_key' | 'command_bubble'
    /** No text can be pasted while the key is held. */
    blocksPaste?: true
  }
  'stop-recording': undefined
  /** A shortcut takes back what its key has begun, and nothing else. */
  'cancel-recording': { isShortcut: true } | undefined
  /** The talk key is down, and nobody knows yet whether it will be held. */
  'push-to-talk-armed': undefined
  'push-to-talk-captured': { token: TapToken }
  'apply-tone': { toneId: string } | { packageId: string; appName: string; platform: string }
  'paste-tone-change': { toneId: string }
  /** Somebody has closed the card with this text, or its time is over. */
  'card-closed': { text: string }
  'toggle-mode': undefined
  'transcription-feedback': {
    isAccurate: boolean
    issues: string[]
    comment?: string
    surface: 'main-widget' | 'paste-dialog'
  }
  'csat-feedback': { rating: number; comment?: string }
  'csat-dismissed': undefined
  'nps-feedback': { score: number; comment?: string }
  'nps-dismissed': undefined
  'open-settings': { section: string; bubbleWidgtTooltip?: string }
  'open-styles': undefined
  'open-settings-overview': undefined
  'open-dictionary': undefined
  'overlay-action': { actionId: string }
  'placement-changed': { placement: WidgetPlacement }
  'paste-text': { text: string; requestId: string }
  /** Passed back by the widget: only so does the core count the text as inserted. */
  'paste-result': Pick<PasteResult, 'success' | 'clipboardOnly' | 'verified'>
  'preview-tone': {
    toneId: string
    /** The selected text, in UTF-8. */
    textBase64: string
    requestId: string
    historyUid: string
    appName: string
    packageId: string
    platform: string
  }
  'read-selection': { requestId: string }
  'frontmost-context-result': FrontmostContext
  'audio-capture-started': { requestId: string }
  'audio-capture-error': { requestId: string; code: string; message: string }
  /** In the middle of a take, though nobody has asked for it. */
  'audio-capture-stopped': undefined
}

export interface ToWidget {
  'state-changed': WidgetSnapshot
  'shell-state-changed': WidgetShellState
  'recording-patch': WidgetRecordingPatch
  'review-patch': WidgetReviewPatch
  'overlay-patch': WidgetOverlay & { pasteToneUpdate: boolean | null }
  /** What is selected in the main window itself, and where on the screen. */
  'host-selection-changed': {
    text: string
    bounds: Bounds
    hint?: string | null
  }
  'tour-highlight': {
    active: boolean
    shortcut: string | null
    coachSelectionConfirm: boolean
    selectionAction: 'polish' | 'voice' | null
  }
  'paste-result': PasteResult
  'selection-result': {
    requestId?: string
    success: boolean
    text?: string
    /** Where on the screen it ends, if its program tells. */
    end?: Bounds
    packageId?: string
    error?: string
  }
  'get-frontmost-context': { requestId: string }
  'show-post-paste-feedback': undefined
  'show-csat-survey': undefined
  'show-nps-survey': undefined
  'processing-started': { requestId: string } | undefined
  'processing-finished': { requestId?: string; text: string }
  error: { requestId?: string; message: string }
  'audio-capture-start': { requestId: string; deviceLabel?: string }
  'audio-capture-stop': undefined
}

export type OnTheLine<Name extends string> = `widget-bridge:${Name}`

export type MessageToWidget = {
  [Name in keyof ToWidget]: undefined extends ToWidget[Name]
    ? { channel: OnTheLine<Name>; payload?: ToWidget[Name] }
    : { channel: OnTheLine<Name>; payload: ToWidget[Name] }
}[keyof ToWidget]

/** A part of the state, as the runtime or the main window reports it: the fields that it leaves out stay. */
export interface StateReport {
  channel: OnTheLine<
    | 'state-changed'
    | 'shell-state-changed'
    | 'recording-patch'
    | 'review-patch'
    | 'overlay-patch'
    | 'host-selection-changed'
  >
  payload: object
}
