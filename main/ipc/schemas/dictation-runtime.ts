import * as z from 'zod'
import { DICTATION_RUNTIME_CHANNELS as channels } from '../channels'
import { command, noArgs, nothing } from './channel'
import { TranscriptionModeSchema } from './local-stt'

const CreditBalanceStateSchema = z.object({
  initialized: z.boolean(),
  walletCredits: z.number(),
  trialCredits: z.number(),
  trialExpiresAt: z.string().nullable(),
  paidCredits: z.number(),
  isOverdrawn: z.boolean(),
  overdrawnBy: z.number(),
  totalWordsRemaining: z.number(),
  walletSecondsPerCredit: z.number().nullable(),
  hasProEligibleCredits: z.boolean(),
  dailyRemaining: z.number(),
  dailyLimit: z.number(),
  dailyResetAt: z.string().nullable(),
})
export type CreditBalanceState = z.output<typeof CreditBalanceStateSchema>

const DictationRuntimeStatusSchema = z.object({
  /** The controller handles widget commands: signed in, onboarded, no onboarding hold. */
  active: z.boolean(),
  /** A take is live, being processed, or being stopped. */
  sessionActive: z.boolean(),
  /** The previous take is between stop and paste. */
  takeProcessing: z.boolean(),
  /** Transcription uids of rescue recordings whose take is still being processed. */
  rescueInFlightUids: z.array(z.string()),
  /** Whether the account's preferred mode has been applied; null when there was nothing to apply. */
  modeReconcile: z.object({ settled: z.boolean(), mode: TranscriptionModeSchema.nullable() }),
})
export type DictationRuntimeStatus = z.output<typeof DictationRuntimeStatusSchema>
export type DictationRuntimeStatusPatch = Partial<DictationRuntimeStatus>

const DictationRuntimeHostSnapshotSchema = z.object({
  status: DictationRuntimeStatusSchema,
  creditBalance: CreditBalanceStateSchema,
})
export type DictationRuntimeHostSnapshot = z.output<typeof DictationRuntimeHostSnapshotSchema>

/** What the product tour changes in its practice takes. */
const TourRecordingStateSchema = z.object({
  active: z.boolean(),
  toneOverrideId: z.string().max(200).nullable(),
  /** For the first text of a tour; null once there is one. */
  additionalInstructions: z.string().max(4000).nullable(),
  commandSelectionText: z.string().max(20_000).nullable(),
})
export type TourRecordingState = z.output<typeof TourRecordingStateSchema>

const WidgetToastInputSchema = z.object({ message: z.string().min(1).max(500) })

const WidgetActionCardInputSchema = z.object({
  title: z.string().min(1).max(200),
  subtitle: z.string().max(500).nullish(),
  /** Comes back in an "overlay-action" widget command when the card's button is tapped. */
  actionId: z.string().min(1).max(200),
  /** Without it the card stays. */
  dismissAfterMs: z.int().positive().max(600_000).nullish(),
})
export type WidgetActionCardInput = z.output<typeof WidgetActionCardInputSchema>

export const ACCOUNT_DATA_RESOURCES = ['account', 'usage', 'tones'] as const
const AccountDataResourceSchema = z.enum(ACCOUNT_DATA_RESOURCES)
export type AccountDataResource = z.output<typeof AccountDataResourceSchema>

const NotifyDataChangedInputSchema = z.object({
  resources: z.array(AccountDataResourceSchema).min(1).max(ACCOUNT_DATA_RESOURCES.length),
})

const CreditBillingSchema = z.enum(['post_processing', 'voice_command', 'prompt_enhance'])

const CreditDeductionInputSchema = z.object({
  rawWordCount: z.int().min(0).max(1_000_000),
  mode: TranscriptionModeSchema.nullable(),
  billing: CreditBillingSchema.optional(),
})
export type CreditDeductionInput = z.output<typeof CreditDeductionInputSchema>

/** Null: the system's default device. */
const PreferredAudioInputSchema = z.object({ label: z.string().max(256).nullable() })

const CreditsNudgeLatchesMigrationSchema = z.object({
  userId: z.string().max(200).nullable(),
  tier: z.number().nullable(),
  freeCreditsOut: z.boolean(),
})
export type CreditsNudgeLatchesMigration = z.output<typeof CreditsNudgeLatchesMigrationSchema>

const DevCreditsCardInputSchema = z.discriminatedUnion('kind', [
  z.object({ kind: z.literal('tier'), credits: z.number() }),
  z.object({ kind: z.literal('free-out') }),
  z.object({ kind: z.literal('negative'), overdrawnBy: z.number().positive() }),
])

const RUNTIME_NAVIGATION_TARGETS = ['settings', 'history', 'styles', 'dictionary', 'account'] as const
const RUNTIME_SETTINGS_SECTIONS = ['widget', 'report-issue', 'suggest-feature'] as const
export type RuntimeNavigationTarget = (typeof RUNTIME_NAVIGATION_TARGETS)[number]
export type RuntimeSettingsSection = (typeof RUNTIME_SETTINGS_SECTIONS)[number]

export type DictationRuntimeEvent =
  /** A practice take of the tour finished; empty when it produced nothing. */
  | { type: 'tour-output'; text: string }
  | {
      type: 'navigate'
      target: RuntimeNavigationTarget
      settingsSection?: RuntimeSettingsSection
      settingsHighlight?: 'selection-interaction'
    }
  | { type: 'open-free-credits' }
  | { type: 'notice'; level: 'error'; message: string }
  /** Recorded by the window's analytics client, whose identity and session it then shares. */
  | { type: 'analytics'; kind: 'capture' | 'exception'; name: string; properties: Record<string, unknown> }

export const dictationRuntimeIpcSchema = {
  [channels.HOST_READY]: { args: noArgs, return: DictationRuntimeHostSnapshotSchema },
  [channels.HOST_GONE]: command,
  [channels.SET_ONBOARDING_HOLD]: { args: z.tuple([z.boolean()]), return: nothing },
  [channels.SET_TOUR_STATE]: { args: z.tuple([TourRecordingStateSchema]), return: nothing },
  [channels.SHOW_WIDGET_TOAST]: { args: z.tuple([WidgetToastInputSchema]), return: nothing },
  [channels.SHOW_WIDGET_ACTION_CARD]: { args: z.tuple([WidgetActionCardInputSchema]), return: nothing },
  [channels.NOTIFY_DATA_CHANGED]: { args: z.tuple([NotifyDataChangedInputSchema]), return: nothing },
  [channels.APPLY_CREDIT_DEDUCTION]: { args: z.tuple([CreditDeductionInputSchema]), return: nothing },
  [channels.SET_PREFERRED_AUDIO_INPUT]: { args: z.tuple([PreferredAudioInputSchema]), return: nothing },
  [channels.MIGRATE_CREDITS_NUDGE_LATCHES]: {
    args: z.tuple([CreditsNudgeLatchesMigrationSchema]),
    return: nothing,
  },
  [channels.DEV_SHOW_CREDITS_CARD]: { args: z.tuple([DevCreditsCardInputSchema]), return: nothing },
}
