import * as z from 'zod'

const nonEmpty = z.string().min(1)
const epochMs = z.number().nonnegative()

/** How often a user chose a style in an app. */
export const toneUsageRecordSchema = z.object({
  key: nonEmpty,
  userUid: nonEmpty,
  packageId: nonEmpty,
  toneUid: nonEmpty,
  rankCount: z.number().nonnegative(),
  /** The last use. */
  updatedAt: epochMs,
  /** The `updatedAt` that the backend last acknowledged. */
  lastSyncedAt: epochMs.nullable(),
  appPackageName: z.string(),
})
export type ToneUsageRecord = z.output<typeof toneUsageRecordSchema>

/** The style last chosen in the widget for an app. */
export const widgetToneSelectionRecordSchema = z.object({
  key: nonEmpty,
  userUid: nonEmpty,
  packageId: nonEmpty,
  selectedToneUid: nonEmpty,
  updatedAt: epochMs,
})
export type WidgetToneSelectionRecord = z.output<typeof widgetToneSelectionRecordSchema>

export const toneUsageSyncSummarySchema = z.object({
  key: z.string(),
  lastSyncedAt: z.number().nullable(),
  updatedAt: z.number(),
  dirty: z.boolean(),
})
export type ToneUsageSyncSummary = z.output<typeof toneUsageSyncSummarySchema>
