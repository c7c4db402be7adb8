import { randomBytes } from 'node:crypto'
import type { Database } from 'better-sqlite3'
import { newUid } from '../names'
import { STARTING_STYLES_AT, type StyleText, startingStyles, usualStyles } from './catalogue'

export interface Style extends StyleText {
  uid: string
  userId: string
  source: 'system' | 'library' | 'custom'
  tag: string | null
  templateId: string | null
  copiedFromToneUid: string | null
  archived: number
  createdAt: string
  updatedAt: string
}

interface AppOfStyle {
  uid: string
  userId: string
  toneUid: string
  platform: string
  packageId: string
  appLabel: string
}

type NewStyle = StyleText & Partial<Pick<Style, 'source' | 'tag' | 'templateId' | 'copiedFromToneUid'>>

/** The writing styles of every account, and the programs that they are meant for. */
export function createStyleStore(db: Database, now: () => number) {
  db.exec(`
    create table if not exists styles (
      uid text primary key, userId text not null, label text not null, promptDescription text not null,
      source text not null, tag text, templateId text, copiedFromToneUid text, archived integer not null,
      createdAt text not null, updatedAt text not null);
    create index if not exists stylesByUser on styles (userId);
    create table if not exists styleApps (
      uid text primary key, userId text not null, toneUid text not null, platform text not null,
      packageId text not null, appLabel text not null, unique (userId, platform, packageId));
    create table if not exists styleShares (shareId text primary key, toneUid text not null unique);
  `)
  const all = db.prepare<[string], Style>('select * from styles where userId = ? order by rowid')
  const insert = db.prepare(`insert into styles values (@uid, @userId, @label, @promptDescription, @source,
    @tag, @templateId, @copiedFromToneUid, 0, @at, @at)`)
  const appsOf = db.prepare<[string], AppOfStyle>('select * from styleApps where userId = ? order by rowid')
  const assign = db.prepare(`insert into styleApps values
    (@uid, @userId, @toneUid, @platform, @packageId, @appLabel)
    on conflict (userId, platform, packageId)
    do update set toneUid = excluded.toneUid, appLabel = excluded.appLabel`)

  const isoNow = (): string => new Date(now()).toISOString()

  function add(userId: string, style: NewStyle, at: string): string {
    const uid = newUid('tone')
    const defaults = { source: 'custom', tag: null, templateId: null, copiedFromToneUid: null }
    insert.run({ ...defaults, ...style, uid, userId, at })
    return uid
  }

  /** Every account starts with the same styles, made when it first asks for them. */
  function list(userId: string): Style[] {
    const styles = all.all(userId)
    if (styles.length > 0) return styles
    db.transaction(() => {
      for (const style of startingStyles) add(userId, { ...style, source: 'system' }, STARTING_STYLES_AT)
    })()
    return all.all(userId)
  }

  const active = (userId: string): Style[] => list(userId).filter((style) => !style.archived)

  const find = (userId: string, uid: string): Style | undefined =>
    list(userId).find((style) => style.uid === uid)

  function assignApp(userId: string, app: Omit<AppOfStyle, 'uid' | 'userId'>): void {
    assign.run({ uid: newUid('app'), userId, ...app })
  }

  return {
    active,
    archived: (userId: string): Style[] => list(userId).filter((style) => style.archived),
    find,
    create(userId: string, style: NewStyle, at = isoNow()): string {
      list(userId)
      return add(userId, style, at)
    },
    update(uid: string, { label, promptDescription }: StyleText): void {
      db.prepare('update styles set label = ?, promptDescription = ?, updatedAt = ? where uid = ?').run(
        label,
        promptDescription,
        isoNow(),
        uid,
      )
    },
    archive(uid: string, archived: boolean): void {
      db.prepare('update styles set archived = ?, updatedAt = ? where uid = ?').run(
        archived ? 1 : 0,
        isoNow(),
        uid,
      )
      if (archived) db.prepare('delete from styleApps where toneUid = ?').run(uid)
    },
    remove: db.transaction((uid: string): void => {
      for (const table of ['styleApps', 'styleShares'])
        db.prepare(`delete from ${table} where toneUid = ?`).run(uid)
      db.prepare('delete from styles where uid = ?').run(uid)
    }),

    appsOf: (userId: string): AppOfStyle[] => appsOf.all(userId),
    assignApp,
    unassignApp(uid: string): void {
      db.prepare('delete from styleApps where uid = ?').run(uid)
    },
    moveApps: (from: string, to: string): number =>
      db.prepare('update styleApps set toneUid = ? where toneUid = ?').run(to, from).changes,
    /** Gives programs of a known kind their usual style, unless the person has already chosen one. */
    suggestApps(
      userId: string,
      platform: string,
      apps: Array<{ packageId: string; appLabel: string }>,
    ): void {
      const taken = new Set(
        appsOf.all(userId).flatMap((app) => (app.platform === platform ? [app.packageId] : [])),
      )
      const styles = active(userId)
      for (const app of apps) {
        if (taken.has(app.packageId)) continue
        const usual = usualStyles.find(([program]) => program.test(`${app.packageId} ${app.appLabel}`))
        const style = usual && styles.find(({ label }) => label === usual[1])
        if (style) assignApp(userId, { ...app, platform, toneUid: style.uid })
      }
    },

    share(toneUid: string): string {
      db.prepare('insert or ignore into styleShares values (?, ?)').run(newShareId(), toneUid)
      const read = db.prepare<[string], { shareId: string }>(
        'select shareId from styleShares where toneUid = ?',
      )
      return read.get(toneUid)!.shareId
    },
    shared: (shareId: string): Style | undefined =>
      db
        .prepare<[string], Style>(
          'select styles.* from styleShares join styles on styles.uid = toneUid where shareId = ?',
        )
        .get(shareId),
  }
}

export type StyleStore = ReturnType<typeof createStyleStore>

const BASE58 = '123456789ABCDEFGHJKLMNPQRSTUVWXYZabcdefghijkmnopqrstuvwxyz'

const newShareId = (): string => Array.from(randomBytes(16), (byte) => BASE58[byte % BASE58.length]).join('')
