// The widget's whole visible state as one record, and the parts of it that travel alone. Pure.

import type { UserHotkeys } from '../../../shared/hotkeys/vocabulary'
import type {
  WidgetInteractionMode,
  WidgetSettings,
  WidgetSettingValue,
} from '../../../shared/settings/widget'

/** The device's own settings, as they are stored. */
export type StoredSettings = { [Name in keyof WidgetSettings]: { get(): WidgetSettingValue<Name> } }

/** What the widget is told of them, under its own names. It fills what nobody has reported yet. */
export const readSettings = (settings: StoredSettings) => ({
  widgetPlacement: settings.widgetPlacement.get(),
  widgetVisibilityMode: settings.widgetVisibilityMode.get(),
  pauseMediaWhileRecording: settings.widgetPauseMedia.get(),
})

export interface WidgetTone {
  id: string
  label: string
  description: string
}

export interface WidgetShellState extends ReturnType<typeof readSettings> {
  widgetInteractionMode: WidgetInteractionMode
  bubbleEnabled: boolean
  phase: 'idle' | 'recording'
  hotkeyLabel: string
  primaryHotKey: string
  pushToTalkHotKey: string
  /** The main window is capturing a new shortcut: key presses are reported, not acted on. */
  pushToTalkSuspended: boolean
  /** Somebody is signed in, and the screen is unlocked: otherwise no take begins, and nobody is to be heard. */
  canTalk: boolean
  widgetMode: 'pro' | 'everyday'
  proModeLocked: boolean
  dictationBlocked: boolean
  everydayAvailable: boolean
}

export interface WidgetRecordingPatch {
  audioLevel: number
  audioSamples: number[]
  hasTranscript: boolean
}

export interface WidgetReviewPatch {
  toneOptions: WidgetTone[]
  activeToneId: string
  toneLabel: string
  isProcessing: boolean
  hasTranscript: boolean
}

/** A toast or a card. It travels apart from the settings, whose change must neither close it nor bring it back. */
export interface WidgetOverlay {
  toast: string | null
  pasteText: string | null
  pasteFooterText: string | null
  pasteActionLabel: string | null
  pasteActionSection: string | null
  pastePersist: boolean | null
  pasteDismissAfterMs: number | null
  pasteToneOptions: WidgetTone[] | null
  pasteActiveToneId: string | null
  pasteReminderMode: boolean | null
  pasteCreditsVariant: string | null
  pasteCreditsNote: string | null
  pasteUndoActionId: string | null
}

export interface WidgetSnapshot
  extends WidgetShellState,
    WidgetRecordingPatch,
    WidgetReviewPatch,
    WidgetOverlay {}

export const EMPTY_OVERLAY: WidgetOverlay = {
  toast: null,
  pasteText: null,
  pasteFooterText: null,
  pasteActionLabel: null,
  pasteActionSection: null,
  pastePersist: null,
  pasteDismissAfterMs: null,
  pasteToneOptions: null,
  pasteActiveToneId: null,
  pasteReminderMode: null,
  pasteCreditsVariant: null,
  pasteCreditsNote: null,
  pasteUndoActionId: null,
}

/** The whole state: what is known of it, and what it begins with in the place of the rest. */
export function resolveSnapshot(
  given: Partial<WidgetSnapshot> | null,
  settings: StoredSettings,
  hotkeys: UserHotkeys,
): WidgetSnapshot {
  const widgetInteractionMode = given?.widgetInteractionMode ?? settings.widgetInteractionMode.get()
  const beginning: WidgetSnapshot = {
    widgetInteractionMode,
    bubbleEnabled: widgetInteractionMode !== 'off',
    phase: 'idle',
    toneOptions: [],
    activeToneId: '',
    toneLabel: 'Neutral',
    audioLevel: 0,
    audioSamples: [],
    isProcessing: false,
    hasTranscript: false,
    hotkeyLabel: '',
    primaryHotKey: hotkeys.primaryHotKey,
    pushToTalkHotKey: hotkeys.pushToTalkHotKey,
    pushToTalkSuspended: false,
    canTalk: true,
    ...EMPTY_OVERLAY,
    ...readSettings(settings),
    widgetMode: 'pro',
    proModeLocked: false,
    dictationBlocked: false,
    everydayAvailable: true,
  }
  const known = Object.entries(given ?? {}).filter(
    ([field, value]) => Object.hasOwn(beginning, field) && value != null,
  )
  return {
    ...beginning,
    ...Object.fromEntries(known),
    // The stored side always wins: the widget itself tells when the user drags it to the other one.
    widgetPlacement: settings.widgetPlacement.get(),
  }
}

export const toShellState = (snapshot: WidgetSnapshot): WidgetShellState => ({
  widgetInteractionMode: snapshot.widgetInteractionMode,
  bubbleEnabled: snapshot.bubbleEnabled,
  phase: snapshot.phase,
  hotkeyLabel: snapshot.hotkeyLabel,
  primaryHotKey: snapshot.primaryHotKey,
  pushToTalkHotKey: snapshot.pushToTalkHotKey,
  pushToTalkSuspended: snapshot.pushToTalkSuspended,
  canTalk: snapshot.canTalk,
  widgetPlacement: snapshot.widgetPlacement,
  widgetVisibilityMode: snapshot.widgetVisibilityMode,
  pauseMediaWhileRecording: snapshot.pauseMediaWhileRecording,
  widgetMode: snapshot.widgetMode,
  proModeLocked: snapshot.proModeLocked,
  dictationBlocked: snapshot.dictationBlocked,
  everydayAvailable: snapshot.everydayAvailable,
})

export const toRecordingPatch = (snapshot: WidgetSnapshot): WidgetRecordingPatch => ({
  audioLevel: snapshot.audioLevel,
  audioSamples: snapshot.audioSamples,
  hasTranscript: snapshot.hasTranscript,
})

export const toReviewPatch = (snapshot: WidgetSnapshot): WidgetReviewPatch => ({
  toneOptions: snapshot.toneOptions,
  activeToneId: snapshot.activeToneId,
  toneLabel: snapshot.toneLabel,
  isProcessing: snapshot.isProcessing,
  hasTranscript: snapshot.hasTranscript,
})

export const toOverlay = (snapshot: WidgetSnapshot): WidgetOverlay =>
  Object.fromEntries(
    Object.keys(EMPTY_OVERLAY).map((field) => [field, snapshot[field as keyof WidgetOverlay]]),
  ) as unknown as WidgetOverlay
