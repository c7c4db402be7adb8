/**
 * Everything the dictation runtime needs of the rest of the core, as one record.
 * The controller and its parts reach the outside only through `DictationControllerDeps`,
 * so a test replaces all of it and `runtime.ts` is the one place that binds the real things.
 */

export type TranscriptionMode = 'soniox' | 'macos-speech' | 'local'

// ── Speech engine ────────────────────────────────────────────────────────────

export type DictationStatus = 'idle' | 'starting' | 'recording' | 'stopping' | 'error'

export interface QuotaExceeded {
  used: number
  limit: number
  plan: string
  message?: string
  resetsAt?: string | null
}

export interface DictationState {
  status: DictationStatus
  error: string | null
  quotaError: QuotaExceeded | null
  transcriptFinal: string
  transcriptInterim: string
  transcriptCombined: string
  /** Epoch ms of the last speech heard, 0 before any. */
  lastVoiceAt: number
  rescue: { reason: 'frontend_error' | 'unexpected_socket_close'; transcriptSnapshot: string } | null
  audioLevel: number
  audioSamples: number[]
}

export type DictationStatePatch = Partial<DictationState>

export interface DictationStopResult {
  text: string
  /** The speech service never confirmed that it heard the take to its end. */
  incomplete: boolean
  audio: Int16Array
}

export interface EnginePort {
  getState(): DictationState
  /** Patches arrive synchronously, also from inside `start`, `stop`, `cancel` and `reset`. */
  subscribe(listener: (patch: DictationStatePatch) => void): () => void
  start(options: { deviceLabel: string | null; userUid: string | null }): Promise<void>
  stop(): Promise<DictationStopResult>
  cancel(): Promise<void>
  reset(): void
  prepare(userUid: string | null): void | Promise<void>
  getCapturedAudio(): Int16Array
  releaseCapturedAudio(): void
}

// ── Widget ───────────────────────────────────────────────────────────────────

export interface WidgetBridgeMessage {
  channel: string
  payload?: unknown
}

export interface WidgetPort {
  send(message: WidgetBridgeMessage): void
  /** Counts the use and answers whether the banner was shown. */
  showFeedbackBanner(triggered: boolean): Promise<boolean>
  checkAndMaybeShowRatingPrompt(): Promise<'csat' | 'nps' | null>
  seedRatingPromptAction(prompt: string, isoDate: string): void | Promise<void>
}

/** A gesture on the widget, a global shortcut, the tray or the main window. Its fields come from outside: unchecked. */
export interface WidgetCommand {
  action?: string
  source?: string
  nativeTrigger?: unknown
  toneId?: unknown
  packageId?: unknown
  appName?: unknown
  platform?: unknown
  analyticsEvent?: unknown
  analyticsProps?: unknown
  billedText?: unknown
  success?: unknown
  clipboardOnly?: unknown
  verified?: unknown
  error?: unknown
  section?: unknown
  bubbleWidgtTooltip?: unknown
  isAccurate?: unknown
  issues?: unknown
  comment?: unknown
  feedbackSurface?: unknown
  rating?: unknown
  score?: unknown
  answered?: unknown
  overlayActionId?: unknown
}

// ── Account and credits ──────────────────────────────────────────────────────

export interface ToneOption {
  id: string
  label: string
  description: string
  promptKeywords: string[]
}

export interface RuntimeAccount {
  userUid: string
  email: string | null
  hasOnboarded: boolean
  defaultToneId: string | null
  /** The stored speech preference, "cloud:…" or "local:…"; empty when there is none. */
  sttModel: string
  saveAudio: boolean
  bubbleWidgtTooltip: string | null
  activeConfirmIntervalMinutes: number | null
  ratingPromptActions: Record<string, string> | null
}

export interface UsageAccess {
  loaded: boolean
  canUseCloud: boolean
  cloudBlockedMessage: string | null
  canUseEveryday: boolean
  overdrawnCredits: number
  effectiveSttMode: TranscriptionMode
}

export interface AccountDataSnapshot {
  account: RuntimeAccount | null
  usage: UsageAccess
  tones: ToneOption[]
  hasAppToneMappings: boolean
}

export type AccountResource = 'account' | 'usage' | 'tones'

export interface AccountDataPort {
  get(): AccountDataSnapshot
  subscribe(
    listener: (snapshot: AccountDataSnapshot, changed: readonly AccountResource[]) => void,
  ): () => void
  refresh(resources: AccountResource[]): Promise<void>
  revalidateIfStale(): void
  updateUser(patch: { sttModel?: string; bubbleWidgtTooltip?: string }): Promise<{ ok: boolean }>
  resolveToneForApp(packageId: string): { toneId: string | null }
}

export interface CreditCharge {
  rawTranscript: string
  mode: TranscriptionMode | null
  billing?: 'post_processing' | 'voice_command' | 'prompt_enhance'
}

export interface CreditBalance {
  initialized: boolean
  walletCredits: number
  overdrawnBy: number
  dailyRemaining: number
  walletSecondsPerCredit: number | null
}

export interface CreditsPort {
  getState(): CreditBalance
  subscribe(listener: () => void): () => void
  estimateCharge(charge: CreditCharge): number
  applyDeduction(charge: CreditCharge): void
  forceExhausted(balance: number | null): void
}

export interface CreditsNudgeLatches {
  tier: number | null
  freeCreditsOut: boolean
}

// ── The desktop in front ─────────────────────────────────────────────────────

export type Platform = 'macos' | 'windows' | 'linux'

export interface FocusedApp {
  name: string
  packageId: string | null
  windowTitle: string | null
  url: string | null
  platform: Platform
  isBrowser?: boolean
  browserName?: string | null
  tabTitle?: string | null
  hostname?: string | null
  timestamp?: string | null
}

export interface SelectionCaptureResult {
  success: boolean
  text?: string
  packageId?: string
  appName?: string
  error?: string
}

export interface PasteRequest {
  text: string
  preserveClipboard?: boolean
  targetApp?: string
  resetFormatting?: boolean
}

export interface SystemPasteResult {
  success: boolean
  error?: string
  /** The text waits on the clipboard for a manual paste. */
  clipboardOnly?: boolean
  /** False when the text was sent but its arrival could not be seen. */
  verified?: boolean
}

export interface SystemIntegration {
  readonly platform: Platform
  isOnline(): boolean
  getFocusedApp(): Promise<FocusedApp | null>
  /** The screen around the cursor as prompt text, empty when it cannot be read. */
  captureScreenContext(): Promise<string>
  copySelection(): Promise<SelectionCaptureResult>
  pasteText(request: PasteRequest): Promise<SystemPasteResult | null>
  /** Puts the text in the place of the last paste. */
  pasteReplaceText(request: PasteRequest): Promise<SystemPasteResult | null>
  writeRichClipboard(content: { text: string; html: string }): void | Promise<void>
  /** The state known at this moment; never waits for a fresh look. */
  getMicrophonePermission(): string
  requestMicrophonePermissionIfNeeded(): Promise<void>
  disableWidgetInteractionMode(): Promise<void>
  getPrimaryHotkeyLabel(): Promise<string>
  onPrimaryHotkeyLabelChange(listener: (label: string) => void): () => void
}

// ── Main window ──────────────────────────────────────────────────────────────

export interface TourState {
  active: boolean
  toneOverrideId: string | null
  additionalInstructions: string | null
  commandSelectionText: string | null
}

export type NavigationTarget = 'settings' | 'history' | 'styles' | 'dictionary' | 'account'

export interface NavigationOptions {
  settingsSection?: 'widget' | 'report-issue' | 'suggest-feature'
  settingsHighlight?: 'selection-interaction'
}

export interface HostPort {
  getTourState(): TourState
  publishTourOutput(text: string): void
  navigate(target: NavigationTarget, options?: NavigationOptions): void
  openFreeCredits(): void
  showMainWindow(): void
}

// ── Storage ──────────────────────────────────────────────────────────────────

export interface RescueInput {
  audio: Int16Array
  reason: 'session_backup' | 'empty_transcript' | 'frontend_error' | 'unexpected_socket_close'
  sttSource: 'soniox' | 'local'
  transcriptSnapshot: string
  transcriptionUid?: string
}

export interface RescuePort {
  /** Has written the file, or failed to, by the time the call returns its promise. */
  save(input: RescueInput): Promise<'saved' | 'nothing_to_save' | 'failed'>
  markInFlight(uid: string): void
  clearInFlight(uid: string): void
  clearInFlightAfterRefresh(uid: string): void
  deleteByTranscriptionUid(uid: string): Promise<void>
}

export interface HistoryEntryInput {
  uid: string
  cleanedTranscript: string
  originalTranscript: string
  tone: string
  appLabel: string
  sourceType?: 'transcript' | 'selected_text'
  type?: 'dictate' | 'voice_command' | 'polish'
  voiceCommandRaw?: string
  voiceCommandName?: string
}

export interface HistoryEntryMeta {
  userId: string
  appName: string
  packageId: string
  platform: string
  durationSeconds: number
}

export interface ToneUsageRecord {
  key: string
  userUid: string
  packageId: string
  toneUid: string
  rankCount: number
  updatedAt: number
  lastSyncedAt: number | null
  appPackageName: string
}

export interface RuntimeDbPort {
  /** Settles once the row is stored; gives its uid. */
  saveNewTranscription(entry: HistoryEntryInput, meta: HistoryEntryMeta): Promise<string>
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
    options: { appPackageName: string | null },
  ): Promise<void>
}

export interface RuntimeSettingsPort {
  getCreditsNudgeLatches(userId: string | null): CreditsNudgeLatches
  setCreditsNudgeLatches(userId: string | null, latches: CreditsNudgeLatches): void
  /** Null for the system's default microphone. */
  getPreferredAudioInputLabel(): string | null
}

// ── Backend, analytics, the rest ─────────────────────────────────────────────

export interface BackendReply {
  ok: boolean
  status: number
  text(): Promise<string>
  json(): Promise<unknown>
}

export type BackendFetch = (
  url: string,
  init?: { method?: string; headers?: Record<string, string>; body?: string },
) => Promise<BackendReply>

export interface BackendPort {
  /** Without a trailing slash; null when no backend is configured. */
  baseUrl: string | null
  apiFetch: BackendFetch
}

export type AnalyticsProperties = Record<string, unknown>

export interface AnalyticsPort {
  capture(event: string, properties?: AnalyticsProperties): void
  captureException(error: unknown, properties?: AnalyticsProperties): void
}

export interface AudioAnalyticsPort {
  upload(input: {
    transcriptionId: string
    audio: Int16Array
    rawText: string
    processedText: { polishedText: string; toneName: string }[]
  }): Promise<void>
}

export interface ModePort {
  getMode(): TranscriptionMode
  setMode(mode: TranscriptionMode): Promise<void>
  persistPreference(mode: TranscriptionMode): void
}

export type TimerHandle = ReturnType<typeof setTimeout>

export interface RuntimeClock {
  now(): number
  setTimeout(run: () => void, ms: number): TimerHandle
  clearTimeout(timer: TimerHandle): void
  setInterval(run: () => void, ms: number): TimerHandle
  clearInterval(timer: TimerHandle): void
}

/** Details never carry what was said. */
export type RuntimeLog = (
  level: 'error' | 'warn' | 'log',
  message: string,
  details?: Record<string, unknown>,
) => void

export interface DictationControllerDeps {
  engine: EnginePort
  widget: WidgetPort
  accountData: AccountDataPort
  credits: CreditsPort
  mode: ModePort
  host: HostPort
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
