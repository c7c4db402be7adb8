import type { Database } from 'better-sqlite3'
import type { Account } from '../http/routes'

/** The companies that people belong to. There are none until somebody is told to own one. */
export function createOrganizations(db: Database) {
  db.exec(`create table if not exists organizations (
    ownerId text primary key, name text not null, members integer not null)`)
  const read = db.prepare<[string], { name: string; members: number }>(
    'select name, members from organizations where ownerId = ?',
  )
  return {
    own(ownerId: string, name: string, members: number): void {
      db.prepare('insert or replace into organizations values (?, ?, ?)').run(ownerId, name, members)
    },
    /** Others would be left without anybody who may change anything. */
    leavesMembers: (ownerId: string): boolean => (read.get(ownerId)?.members ?? 0) > 1,
    associationsOf({ id, email }: Account) {
      const own = read.get(id)
      if (!own) return []
      return [
        {
          organizationId: `org_${id}`,
          organizationSlug: own.name.toLowerCase().replace(/\W+/g, '-'),
          organizationName: own.name,
          allowedDomains: [email.split('@')[1]],
          role: 'owner',
        },
      ]
    },
  }
}

export type Organizations = ReturnType<typeof createOrganizations>
