// The widget's whole visible state as one record, and the parts of it that travel alone. Pure.

import type { UserHotkeys } from '../../../shared/hotkeys/vocabulary'
import type {
  WidgetInteractionMode,
  WidgetPlacement,
  WidgetVisibilityMode,
} from '../../../shared/settings/widget'

export interface WidgetTone {
  id: string
  label: string
  description: string
}

export interface WidgetShellState {
  phase: 'idle' | 'recording'
  hotkeyLabel: string
  primaryHotKey: string
  pushToTalkHotKey: string
  /** The main window is capturing a new shortcut: key presses are reported, not acted on. */
  pushToTalkSuspended: boolean
  widgetPlacement: WidgetPlacement
  widgetVisibilityMode: WidgetVisibilityMode
  pauseMediaWhileRecording: boolean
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

/** A toast or a card. Shown once: a change of settings must not bring it back. */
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
    WidgetOverlay {
  widgetInteractionMode: WidgetInteractionMode
  bubbleEnabled: boolean
}

/** The device's own settings, which fill what nobody has reported yet. */
export interface WidgetSettings {
  widgetInteractionMode: { get(): WidgetInteractionMode }
  widgetVisibilityMode: { get(): WidgetVisibilityMode }
  widgetPlacement: { get(): WidgetPlacement }
  widgetPauseMedia: { get(): boolean }
}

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

export function resolveSnapshot(
  given: Partial<WidgetSnapshot> | null,
  settings: WidgetSettings,
  hotkeys: UserHotkeys,
): WidgetSnapshot {
  const known = given ?? {}
  const widgetInteractionMode = known.widgetInteractionMode ?? settings.widgetInteractionMode.get()
  const overlay = Object.fromEntries(
    Object.keys(EMPTY_OVERLAY).map((field) => [field, known[field as keyof WidgetOverlay] ?? null]),
  ) as unknown as WidgetOverlay
  return {
    widgetInteractionMode,
    bubbleEnabled: known.bubbleEnabled ?? widgetInteractionMode !== 'off',
    phase: known.phase ?? 'idle',
    toneOptions: known.toneOptions ?? [],
    activeToneId: known.activeToneId ?? '',
    toneLabel: known.toneLabel ?? 'Neutral',
    audioLevel: known.audioLevel ?? 0,
    audioSamples: known.audioSamples ?? [],
    isProcessing: known.isProcessing ?? false,
    hasTranscript: known.hasTranscript ?? false,
    hotkeyLabel: known.hotkeyLabel ?? '',
    primaryHotKey: known.primaryHotKey ?? hotkeys.primaryHotKey,
    pushToTalkHotKey: known.pushToTalkHotKey ?? hotkeys.pushToTalkHotKey,
    pushToTalkSuspended: known.pushToTalkSuspended ?? false,
    ...overlay,
    // The stored side always wins: the widget itself tells when the user drags it to the other one.
    widgetPlacement: settings.widgetPlacement.get(),
    widgetVisibilityMode: known.widgetVisibilityMode ?? settings.widgetVisibilityMode.get(),
    pauseMediaWhileRecording: known.pauseMediaWhileRecording ?? settings.widgetPauseMedia.get(),
    widgetMode: known.widgetMode ?? 'pro',
    proModeLocked: known.proModeLocked ?? false,
    dictationBlocked: known.dictationBlocked ?? false,
    everydayAvailable: known.everydayAvailable ?? true,
  }
}

export const toShellState = (snapshot: WidgetSnapshot): WidgetShellState => ({
  phase: snapshot.phase,
  hotkeyLabel: snapshot.hotkeyLabel,
  primaryHotKey: snapshot.primaryHotKey,
  pushToTalkHotKey: snapshot.pushToTalkHotKey,
  pushToTalkSuspended: snapshot.pushToTalkSuspended,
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

export const withoutOverlayOneShots = (snapshot: WidgetSnapshot): WidgetSnapshot => ({
  ...snapshot,
  ...EMPTY_OVERLAY,
})
