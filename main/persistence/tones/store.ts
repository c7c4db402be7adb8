/*
 * Keeps a row per user, app and style with a count of uses, and beside it a row per user and app
 * with the style chosen in the widget. User and app ids are brought to one form before a key or
 * query is built, so that writing and reading meet at the same row. Whether a row is due for sync
 * isn't stored but follows from updated_at and last_synced_at: a use moves the first, an
 * acknowledgement the second. Reading drops a row that the schema refuses, while writing a use
 * throws on one.
 */
import { toBackendUserUid } from '../../../shared/account/uid'
import {
  APP_NAME_FALLBACK_PREFIX,
  buildToneUsageKey,
  buildWidgetSelectionKey,
  isLocalOnlyToneUsagePackageId,
  normalizeToneUsagePackageId,
} from '../../../shared/tones/usage'
import type { ToneUsageInput, WidgetToneSelectionInput } from '../../ipc/schemas/db'
import {
  type ToneUsageRecord,
  type ToneUsageSyncSummary,
  toneUsageRecordSchema,
  type WidgetToneSelectionRecord,
  widgetToneSelectionRecordSchema,
} from '../../ipc/schemas/tone-usage'
import type { AppDatabase } from '../database'
import { createRowWriter } from '../schema'
import { TONE_USAGE_TABLE, WIDGET_SELECTION_TABLE } from './tables'

/**
 * Derived from the factory, so a method added to the returned object is part of the type at once.
 */
export type ToneUsageStore = ReturnType<typeof createToneUsageStore>

/**
 * Column values stay unknown until the schema has checked them. The keys come from the table's
 * declaration, so a misspelt column fails to compile.
 */
type ToneUsageRow = Record<keyof typeof TONE_USAGE_TABLE, unknown>

/**
 * A written row takes the place of one with the same key. Counting a second use relies on this: it
 * writes the whole record again with a higher count.
 */
const writeUsage = createRowWriter('tone_usage', Object.keys(TONE_USAGE_TABLE))
const writeSelection = createRowWriter('tone_widget_selection', Object.keys(WIDGET_SELECTION_TABLE))
const OWN_ROWS = 'SELECT * FROM tone_usage WHERE user_uid = ?'
/** The backend hasn't acknowledged the last use. */
const CHANGED = '(last_synced_at IS NULL OR updated_at > last_synced_at)'
/**
 * GLOB takes an underscore literally and minds case. LIKE would read an underscore in the prefix
 * as any one character and could match the ids of other apps.
 */
const SYNCABLE = `package_id NOT GLOB '${APP_NAME_FALLBACK_PREFIX}*'`

/** Null for a row that isn't in the form of a record: it is left out, and the others stand. */
function toneUsageFromRow(row: ToneUsageRow): ToneUsageRecord | null {
  // safeParse reports a failure instead of throwing, so a rank_count of -1 costs a list this one
  // record and not the whole result.
  const record = toneUsageRecordSchema.safeParse({
    key: row.key,
    userUid: row.user_uid,
    packageId: row.package_id,
    toneUid: row.tone_uid,
    rankCount: row.rank_count,
    updatedAt: row.updated_at,
    lastSyncedAt: row.last_synced_at,
    appPackageName: row.app_package_name,
  })
  return record.success ? record.data : null
}

/** Counts uses of each style in each app, and remembers the style last chosen in the widget for an app. */
export function createToneUsageStore({
  database,
  clock,
}: {
  database: AppDatabase
  clock: { now(): number }
}) {
  const { prepare, transaction } = database

  // The result can be shorter than the rows given, so its length is no substitute for
  // countToneUsageRowsForUser, which counts in SQL.
  const toRecords = (rows: ToneUsageRow[]) => rows.map(toneUsageFromRow).filter((record) => record !== null)

  // Null stands both for no row and for one that the schema refuses. recordToneUsageForUserPackage
  // then counts from 1 again and writes over what was there.
  function read(key: string): ToneUsageRecord | null {
    const row = prepare<ToneUsageRow>('SELECT * FROM tone_usage WHERE key = ?').get(key)
    return row ? toneUsageFromRow(row) : null
  }

  function upsertToneUsageRecord(record: ToneUsageRecord): void {
    // Throws on an invalid record before anything is written. Inside a transaction the throw also
    // undoes the steps that came before it.
    const valid = toneUsageRecordSchema.parse(record)
    writeUsage(prepare, {
      key: valid.key,
      user_uid: valid.userUid,
      package_id: valid.packageId,
      tone_uid: valid.toneUid,
      rank_count: valid.rankCount,
      updated_at: valid.updatedAt,
      last_synced_at: valid.lastSyncedAt,
      app_package_name: valid.appPackageName,
    })
  }

  return {
    // A missing or blank package id is looked up as __unknown__, the same id under which a use
    // without an app is recorded.
    getToneUsageForUserPackage(userUid: string, packageId?: string | null): ToneUsageRecord[] {
      const owner = toBackendUserUid(userUid)
      if (!owner) return []
      const rows = prepare<ToneUsageRow>(`${OWN_ROWS} AND package_id = ?`)
      return toRecords(rows.all(owner, normalizeToneUsagePackageId(packageId)))
    },

    getToneUsageForUser(userUid: string): ToneUsageRecord[] {
      const owner = toBackendUserUid(userUid)
      return owner ? toRecords(prepare<ToneUsageRow>(OWN_ROWS).all(owner)) : []
    },

    // Adds one to the stored count and stamps the time. A first use at 1000 gives count 1 and no
    // sync time; once that is marked as synced, a use at 2000 gives count 2, updated 2000 and
    // synced 1000, which makes the row due again.
    recordToneUsageForUserPackage({ userUid, packageId, toneUid, appPackageName }: ToneUsageInput): void {
      const owner = toBackendUserUid(userUid)
      const tone = toneUid.trim()
      if (!owner || !tone) return
      const app = normalizeToneUsagePackageId(packageId)
      const key = buildToneUsageKey(owner, app, tone)
      // The earlier row supplies the count, the sync time and, when this use brings no app name,
      // the name already known. Nothing is awaited between this read and the write, so two calls
      // can't start from the same count.
      const earlier = read(key)
      upsertToneUsageRecord({
        key,
        userUid: owner,
        packageId: app,
        toneUid: tone,
        rankCount: (earlier?.rankCount ?? 0) + 1,
        updatedAt: clock.now(),
        lastSyncedAt: earlier?.lastSyncedAt ?? null,
        appPackageName: appPackageName?.trim() || earlier?.appPackageName || '',
      })
    },

    deleteToneUsageRecord({
      userUid,
      packageId,
      toneUid,
    }: Pick<ToneUsageInput, 'userUid' | 'packageId' | 'toneUid'>): void {
      const owner = toBackendUserUid(userUid)
      const tone = toneUid.trim()
      if (!owner || !tone) return
      // The key has to be built from the same trimmed and normalized parts as in recording, or the
      // row isn't found. A key without a row deletes nothing.
      const key = buildToneUsageKey(owner, normalizeToneUsagePackageId(packageId), tone)
      prepare('DELETE FROM tone_usage WHERE key = ?').run(key)
    },

    getWidgetToneSelectionForUserPackage(
      userUid: string,
      packageId?: string | null,
    ): WidgetToneSelectionRecord | null {
      const owner = toBackendUserUid(userUid)
      if (!owner) return null
      const row = prepare<Record<keyof typeof WIDGET_SELECTION_TABLE, unknown>>(
        'SELECT * FROM tone_widget_selection WHERE key = ?',
      ).get(buildWidgetSelectionKey(owner, normalizeToneUsagePackageId(packageId)))
      // Without a row each field is undefined and the schema refuses the object, so a missing
      // selection and a malformed one both end as null.
      const record = widgetToneSelectionRecordSchema.safeParse({
        key: row?.key,
        userUid: row?.user_uid,
        packageId: row?.package_id,
        selectedToneUid: row?.selected_tone_uid,
        updatedAt: row?.updated_at,
      })
      return record.success ? record.data : null
    },

    setWidgetToneSelectionForUserPackage({
      userUid,
      packageId,
      selectedToneUid,
    }: WidgetToneSelectionInput): void {
      const owner = toBackendUserUid(userUid)
      const tone = selectedToneUid.trim()
      if (!owner || !tone) return
      const app = normalizeToneUsagePackageId(packageId)
      // The key holds user and app but not the style, so a new choice replaces the last one
      // instead of standing beside it.
      writeSelection(prepare, {
        key: buildWidgetSelectionKey(owner, app),
        user_uid: owner,
        package_id: app,
        selected_tone_uid: tone,
        updated_at: clock.now(),
      })
    },

    /** Counts also the rows of apps that only this device can name. */
    countToneUsageRowsForUser(userUid: string): number {
      // COUNT without GROUP BY gives one row even when nothing matches, so the result of get is
      // never undefined here.
      const count = prepare<{ rows: number }>('SELECT COUNT(*) AS rows FROM tone_usage WHERE user_uid = ?')
      return count.get(toBackendUserUid(userUid))!.rows
    },

    hasDirtyToneUsageForSync(userUid: string): boolean {
      // One match is enough for the answer, so the query stops at the first. The conditions must
      // stay those of getDirtyToneUsageRecordsForSync.
      const changed = prepare(`${OWN_ROWS} AND ${SYNCABLE} AND ${CHANGED} LIMIT 1`)
      return changed.get(toBackendUserUid(userUid)) !== undefined
    },

    getDirtyToneUsageRecordsForSync(userUid: string): ToneUsageRecord[] {
      const changed = prepare<ToneUsageRow>(`${OWN_ROWS} AND ${SYNCABLE} AND ${CHANGED}`)
      return toRecords(changed.all(toBackendUserUid(userUid)))
    },

    summarizeToneUsageSync(userUid: string): ToneUsageSyncSummary[] {
      // SYNCABLE isn't applied, so rows that are never sent appear here too. SQLite gives a
      // comparison as 0 or 1, which the map below turns into a boolean.
      return prepare<Omit<ToneUsageSyncSummary, 'dirty'> & { dirty: number }>(
        `SELECT key, last_synced_at AS lastSyncedAt, updated_at AS updatedAt, ${CHANGED} AS dirty
         FROM tone_usage WHERE user_uid = ?`,
      )
        .all(toBackendUserUid(userUid))
        .map((row) => ({ ...row, dirty: row.dirty === 1 }))
    },

    /** The number of rows that were changed. */
    clearToneUsageLastSyncedForUser(userUid: string): number {
      // Without a sync time each row of the user satisfies CHANGED, whatever its updated_at.
      return prepare('UPDATE tone_usage SET last_synced_at = NULL WHERE user_uid = ?').run(
        toBackendUserUid(userUid),
      ).changes
    },

    markToneUsageRecordsSynced(keys: string[]): void {
      if (keys.length === 0) return
      transaction(() => {
        for (const key of keys) {
          // Copying updated_at makes both times equal, say 1000 and 1000, and the strict
          // comparison in CHANGED no longer holds. A key without a row changes nothing.
          prepare('UPDATE tone_usage SET last_synced_at = updated_at WHERE key = ?').run(key)
        }
      })
    },

    clearAllToneUsage(): void {
      // Covers the rows of all users. The transaction empties both tables or neither.
      transaction(() => {
        prepare('DELETE FROM tone_usage').run()
        prepare('DELETE FROM tone_widget_selection').run()
      })
    },

    /** Rows of apps that only this device can name stay. The keys are the caller's. */
    replaceToneUsageForUserWithServerRecords(userUid: string, records: ToneUsageRecord[]): void {
      const owner = toBackendUserUid(userUid)
      if (!owner) return
      // The deletion and the new rows stand or fall together: if a record is invalid, the throw
      // brings the deleted rows back.
      transaction(() => {
        prepare(`DELETE FROM tone_usage WHERE user_uid = ? AND ${SYNCABLE}`).run(owner)
        for (const record of records) {
          if (toBackendUserUid(record.userUid) !== owner) continue
          // The deletion above spared rows with such ids, so a record from the server must not
          // write over one.
          if (isLocalOnlyToneUsagePackageId(record.packageId)) continue
          // The owner is stored in the form that the queries compare with. lastSyncedAt is kept as
          // given and so decides whether the row counts as due.
          upsertToneUsageRecord({ ...record, userUid: owner })
        }
      })
    },
  }
}
