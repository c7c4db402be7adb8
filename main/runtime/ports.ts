// What the dictation runtime needs of the rest of the core, as one record. The controller and its parts reach
// the outside only through it, so that a test replaces all of it and `runtime.ts` alone binds the real things.

import type { BackendPort } from '../../shared/backend/request'
import type { RuntimeClock } from '../../shared/clock'
import type { HistoryEntryMeta, NewHistoryEntry } from '../../shared/history/entry'
import type { RuntimeLog } from '../../shared/log'
import type { AccountData } from '../backend/account/data'
import type { CreditBalanceStore } from '../backend/credits/store'
import type { Destination, Place } from '../desktop/text/addon-types'
import type { StateReport } from '../desktop/widget/messages'
import type { WidgetCommand } from '../ipc/notifications'
import type {
  DesktopPlatform,
  DictationState,
  DictationStatePatch,
  DictationStopResult,
  FocusedApp,
  PermissionStatus,
  RescueReason,
  RescueSttSource,
  RuntimeNavigationTarget,
  RuntimeSettingsSection,
  SelectionCaptureResult,
  SystemPasteInput,
  SystemPasteResult,
  ToneUsageRecord,
  TourRecordingState,
  TranscriptionMode,
} from '../ipc/schemas'
import type { RescueStore } from '../persistence'

export type { WidgetCommand }

/** A take as the engine hears it. No later one can touch it, and no operation rejects. */
export interface SpokenTake {
  getState(): Omit<DictationState, 'audioLevel' | 'audioSamples'>
  /** All that was said, from this sample on. */
  getSound(from?: number): DictationStopResult['audio']
  /** The key is up: resolves once nothing more is heard, as soon as the word that still sounds has ended. */
  release(): Promise<void>
  /** The words, however long the service takes for them. */
  stop(): Promise<DictationStopResult>
  /** Forgets sound and words. */
  cancel(): void
}

export interface EnginePort {
  /** The state of the take that was begun last. */
  getState(): DictationState
  /** Patches arrive synchronously, also from inside `begin` and the operations of a take. */
  subscribe(listener: (patch: DictationStatePatch) => void): () => void
  /** Hears from now on, also while the words of earlier takes are still to come. */
  begin(options: { deviceLabel: string | null; userUid: string | null }): SpokenTake
  /** The key is down: a take may be about to begin. */
  prepare(userUid: string | null): void
  cancel(): Promise<void>
  /** Forgets the last take; ignored during one. */
  reset(): void
}

export interface WidgetPort {
  send(report: StateReport): void
  /** Counts the use; tells whether the banner came up. */
  showFeedbackBanner(triggered: boolean): Promise<boolean>
  checkAndMaybeShowRatingPrompt(): Promise<string | null>
  seedRatingPromptAction(prompt: string, isoDate: string): Promise<void>
}

export type AccountDataPort = Pick<
  AccountData,
  'get' | 'subscribe' | 'refresh' | 'revalidateIfStale' | 'updateUser' | 'resolveToneForApp'
>

type CreditsPort = Pick<
  CreditBalanceStore,
  'getState' | 'subscribe' | 'estimateCharge' | 'applyDeduction' | 'forceExhausted'
>

export interface CreditsNudgeLatches {
  /** The most urgent tier already announced. */
  tier: number | null
  freeCreditsOut: boolean
}

interface RuntimeSettingsPort {
  getCreditsNudgeLatches(userId: string | null): CreditsNudgeLatches
  setCreditsNudgeLatches(userId: string | null, latches: CreditsNudgeLatches): void
  /** Null for the system's default microphone. */
  getPreferredAudioInputLabel(): string | null
}

export interface ModePort {
  getMode(): TranscriptionMode
  setMode(mode: TranscriptionMode): Promise<void>
  persistPreference(mode: TranscriptionMode): void
}

/** The desktop in front of the user. */
export interface SystemIntegration {
  readonly platform: DesktopPlatform
  isOnline(): boolean
  /** Whether the screen is locked: whoever is there now may be anybody. */
  isLocked(): boolean
  onLockChange(listener: (isLocked: boolean) => void): () => void
  getFocusedApp(): Promise<FocusedApp | null>
  /** What stands around the cursor, as prompt text; empty when it can't be read. */
  captureScreenContext(): Promise<string>
  copySelection(): Promise<SelectionCaptureResult>
  /** Where a text would go now; null when that can't be told. */
  notePlace(): Promise<Place | null>
  /** With a destination, the text goes in only while the user is there; otherwise it is left to the card. */
  pasteText(input: SystemPasteInput, destination?: Destination): Promise<SystemPasteResult | null>
  /** What is selected goes, and nothing takes its place. */
  removeSelection(destination?: Destination): Promise<SystemPasteResult>
  /** Leaves a text on the clipboard that somebody is about to paste. */
  offerText(content: { text: string; html: string }): Promise<void>
  onTextPasted(listener: () => void): () => void
  /** Hears again when the offered text is pasted. To be called some time after another use of the clipboard. */
  followText(): Promise<void>
  /** Takes it from the clipboard, unless something else was copied since. */
  withdrawText(): Promise<void>
  /** What is known now: never waits, since the user is already speaking. */
  getMicrophonePermission(): PermissionStatus
  requestMicrophonePermissionIfNeeded(): Promise<void>
  disableWidgetInteractionMode(): Promise<void>
  getPrimaryHotkeyLabel(): Promise<string>
  onPrimaryHotkeyLabelChange(listener: (label: string) => void): () => void
}

interface NavigationOptions {
  settingsSection?: RuntimeSettingsSection
  settingsHighlight?: 'selection-interaction'
}

/** The main window, as far as a take needs it. */
export interface PagePort {
  getTourState(): TourRecordingState
  publishTourOutput(text: string): void
  navigate(target: RuntimeNavigationTarget, options?: NavigationOptions): void
  openFreeCredits(): void
  showMainWindow(): void
}

export interface RescueInput {
  audio: Int16Array
  reason: RescueReason
  sttSource: RescueSttSource
  transcriptSnapshot: string
  transcriptionUid?: string
}

/**
 * "failed" as well without a keychain or on a full disk: History offers the recording then, but may lose it as the
 * application ends, or as the user logs out.
 */
export type RecordingOutcome = 'saved' | 'nothing_to_save' | 'failed'

export interface RescuePort {
  /** The file is written, or has failed, when the call returns: a later delete always finds it. */
  save(input: RescueInput): Promise<RecordingOutcome>
  /** Whether it is still kept: somebody may have deleted it. */
  has(uid: string): boolean
  follow: RescueStore['follow']
  markInFlight(uid: string): void
  clearInFlight(uid: string): void
  clearInFlightAfterRefresh(uid: string): void
  deleteByTranscriptionUid(uid: string): Promise<void>
}

export interface RuntimeDbPort {
  /** Resolves once the row is stored. */
  saveNewTranscription(entry: NewHistoryEntry, meta: HistoryEntryMeta): Promise<string>
  appendToneVariant(uid: string, toneName: string, processedText: string, appLabel: string): Promise<void>
  getToneUsage(
    userUid: string,
    packageId: string | null,
  ): Promise<{ records: ToneUsageRecord[]; error: Error | null }>
  getWidgetToneSelection(
    userUid: string,
    packageId: string | null,
  ): Promise<{ record: { selectedToneUid: string } | null; error: Error | null }>
  setWidgetToneSelection(userUid: string, packageId: string | null, toneId: string): Promise<void>
  recordToneUsage(
    userUid: string,
    packageId: string | null,
    toneId: string,
    app: { appPackageName: string | null },
  ): Promise<void>
}

export type AnalyticsProperties = Record<string, unknown>

export interface AnalyticsPort {
  capture(event: string, properties?: AnalyticsProperties): void
  captureException(error: unknown, properties?: AnalyticsProperties): void
}

export interface AudioAnalyticsPort {
  /** Checks the user's consent itself. */
  upload(take: {
    transcriptionId: string
    audio: Int16Array
    rawText: string
    processedText: { polishedText: string; toneName: string }[]
  }): Promise<void>
}

export interface DictationControllerDeps {
  engine: EnginePort
  widget: WidgetPort
  accountData: AccountDataPort
  credits: CreditsPort
  mode: ModePort
  page: PagePort
  rescue: RescuePort
  analytics: AnalyticsPort
  settings: RuntimeSettingsPort
  audioAnalytics: AudioAnalyticsPort
  system: SystemIntegration
  db: RuntimeDbPort
  backend: BackendPort
  clock: RuntimeClock
  log: RuntimeLog
}
