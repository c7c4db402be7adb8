/*
 * Sets out the requests that read and change the stored takes and the record of which tones are
 * used in which apps. Both groups follow the same path: the request layer checks the arguments,
 * the handler does its work, and its answer is checked before it goes back. Sync is split over
 * several requests, with lists of unsynced or dirty records going out and remaps, sent notes or
 * synced marks coming in. The record shapes come from the history and tone usage schemas.
 */
import * as z from 'zod'
import { command, noArgs, nothing } from './channel'
import { historySchema } from './history'
import {
  toneUsageRecordSchema,
  toneUsageSyncSummarySchema,
  widgetToneSelectionRecordSchema,
} from './tone-usage'

/**
 * An empty string is refused here, so a blank id never reaches a history handler.
 */
const uid = z.string().min(1)
/**
 * Looser than `uid`: an empty string passes, so tone usage handlers must cope with one.
 */
const userUid = z.string()
/**
 * Null and undefined both pass, and as the last item of a tuple it can be left out of the call.
 */
const packageId = z.string().nullish()

/**
 * `userId` may be missing but not null, whereas `limit` and `skip` may be either.
 */
const historyListOptionsSchema = z.object({
  userId: z.string().optional(),
  limit: z.number().nullish(),
  skip: z.number().nullish(),
})
export type HistoryListOptions = z.output<typeof historyListOptionsSchema>

const toneVariantInputSchema = z.object({
  uid,
  toneName: z.string(),
  processedText: z.string(),
  appLabel: z.string(),
})
export type ToneVariantInput = z.output<typeof toneVariantInputSchema>

/** Words and seconds of the spoken takes of one calendar month, "YYYY-MM" in local time. */
const monthPaceSchema = z.object({ month: z.string(), words: z.number(), seconds: z.number() })
export type MonthPace = z.output<typeof monthPaceSchema>

/**
 * Travels both ways: `db-history-upsert-server-records` answers a list of these, and
 * `db-history-apply-bulk-sync-remap` takes one.
 */
const historyUidRemapSchema = z.object({ oldUid: uid, newUid: uid })
export type HistoryUidRemap = z.output<typeof historyUidRemapSchema>

const toneUsageInputSchema = z.object({
  userUid,
  packageId,
  toneUid: z.string(),
  appPackageName: z.string().nullish(),
})
export type ToneUsageInput = z.output<typeof toneUsageInputSchema>

const widgetToneSelectionInputSchema = z.object({ userUid, packageId, selectedToneUid: z.string() })
export type WidgetToneSelectionInput = z.output<typeof widgetToneSelectionInputSchema>

/**
 * The list is checked as a whole: one record with an empty `uid` among a hundred good ones fails
 * the call, and none of them get through.
 */
const historyRecords = z.array(historySchema)
const usageRecords = z.array(toneUsageRecordSchema)

/**
 * `db-tone-usage-delete` drops `appPackageName` from its input shape; a caller may still pass a
 * full usage object, since the extra key is stripped before the handler sees it.
 */
export const dbIpcSchema = {
  'db-reset': command,
  'db-history-save': { args: z.tuple([historySchema]), return: nothing },
  'db-history-append-tone-variant': { args: z.tuple([toneVariantInputSchema]), return: nothing },
  'db-history-get': { args: z.tuple([uid]), return: historySchema.nullable() },
  'db-history-list': { args: z.tuple([historyListOptionsSchema.optional()]), return: historyRecords },
  'db-history-list-unsynced': { args: z.tuple([uid]), return: historyRecords },
  'db-history-count': {
    args: z.tuple([uid]),
    return: z.object({ total: z.number(), unsynced: z.number() }),
  },
  'db-history-pace-by-month': { args: noArgs, return: z.array(monthPaceSchema) },
  'db-history-apply-bulk-sync-remap': {
    args: z.tuple([
      z.array(historyUidRemapSchema),
      z.object({ canonicalUserId: z.string().optional() }).optional(),
    ]),
    return: nothing,
  },
  'db-history-delete': { args: z.tuple([uid]), return: nothing },
  'db-history-list-uids-created-before': { args: z.tuple([z.string().min(1)]), return: z.array(z.string()) },
  'db-history-clear': command,
  'db-history-note-sent': { args: z.tuple([z.array(uid)]), return: nothing },
  'db-history-upsert-server-records': {
    args: z.tuple([historyRecords]),
    return: z.array(historyUidRemapSchema),
  },
  'db-history-set-synced': { args: z.tuple([uid, z.boolean()]), return: nothing },
  'db-tone-usage-get-for-user-package': { args: z.tuple([userUid, packageId]), return: usageRecords },
  'db-tone-usage-get-for-user': { args: z.tuple([userUid]), return: usageRecords },
  'db-tone-usage-get-widget-selection': {
    args: z.tuple([userUid, packageId]),
    return: widgetToneSelectionRecordSchema.nullable(),
  },
  'db-tone-usage-set-widget-selection': { args: z.tuple([widgetToneSelectionInputSchema]), return: nothing },
  'db-tone-usage-record': { args: z.tuple([toneUsageInputSchema]), return: nothing },
  'db-tone-usage-delete': {
    args: z.tuple([toneUsageInputSchema.omit({ appPackageName: true })]),
    return: nothing,
  },
  'db-tone-usage-count': { args: z.tuple([userUid]), return: z.number() },
  'db-tone-usage-count-unknown-package': { args: z.tuple([userUid]), return: z.number() },
  'db-tone-usage-has-dirty-for-sync': { args: z.tuple([userUid]), return: z.boolean() },
  'db-tone-usage-summarize-sync': { args: z.tuple([userUid]), return: z.array(toneUsageSyncSummarySchema) },
  'db-tone-usage-clear-last-synced': { args: z.tuple([userUid]), return: z.number() },
  'db-tone-usage-get-dirty-for-sync': { args: z.tuple([userUid]), return: usageRecords },
  'db-tone-usage-mark-synced': { args: z.tuple([z.array(z.string())]), return: nothing },
  'db-tone-usage-clear-all': command,
  'db-tone-usage-replace-with-server-records': { args: z.tuple([userUid, usageRecords]), return: nothing },
}
