import type { Database } from 'better-sqlite3'
import { isVocabularyWord } from '../../shared/dictionary/entries'
import { newUid, sameName } from '../styles/store'

interface Entry {
  uid: string
  from: string
  to: string
  isActive: boolean
  isVocabulary: boolean
}

interface Row {
  uid: string
  said: string
  written: string
  isActive: number
  isVocabulary: number
}

const toEntry = ({ uid, said, written, isActive, isVocabulary }: Row): Entry => ({
  uid,
  from: said,
  to: written,
  isActive: isActive === 1,
  isVocabulary: isVocabulary === 1,
})

const escapeForPattern = (text: string): string => text.replace(/[.*+?^${}()|[\]\\]/g, '\\$&')

/** The words that each account has taught. */
export function createDictionary(db: Database) {
  db.exec(`create table if not exists dictionary (
    uid text primary key, userId text not null, said text not null, written text not null,
    isActive integer not null, isVocabulary integer not null)`)
  const rows = db.prepare<[string], Row>('select * from dictionary where userId = ? order by rowid desc')
  const write = db.prepare(`insert into dictionary values
    (@uid, @userId, @from, @to, @isActive, @isVocabulary)
    on conflict (uid) do update set said = @from, written = @to, isActive = @isActive`)
  const list = (userId: string): Entry[] => rows.all(userId).map(toEntry)

  function save(userId: string, entry: Entry): Entry | null {
    const others = list(userId).filter(({ uid }) => uid !== entry.uid)
    if (others.some(({ from }) => sameName(from, entry.from))) return null
    write.run({
      ...entry,
      userId,
      isActive: entry.isActive ? 1 : 0,
      isVocabulary: entry.isVocabulary ? 1 : 0,
    })
    return entry
  }

  return {
    list,
    /** Null when the word is there already. */
    create: (userId: string, entry: Pick<Entry, 'from' | 'to' | 'isVocabulary'>): Entry | null =>
      save(userId, { ...entry, uid: newUid('word'), isActive: true }),
    /** Null when another entry has the word. */
    update: (userId: string, entry: Entry, changes: Partial<Entry>): Entry | null =>
      save(userId, { ...entry, ...changes }),
    remove: (userId: string, uid: string): boolean =>
      db.prepare('delete from dictionary where userId = ? and uid = ?').run(userId, uid).changes > 0,

    /** Writes every misspelling as it was taught; one entry may list several. */
    apply(userId: string, text: string): { text: string; fixes: { said: string; written: string }[] } {
      const fixes: { said: string; written: string }[] = []
      let result = text
      for (const entry of list(userId)) {
        if (!entry.isActive) continue
        for (const said of isVocabularyWord(entry) ? [entry.from] : entry.from.split(/\s*[,;\n]\s*/)) {
          if (!said.trim()) continue
          const pattern = new RegExp(
            `(?<![\\p{L}\\p{N}])${escapeForPattern(said.trim())}(?![\\p{L}\\p{N}])`,
            'giu',
          )
          result = result.replace(pattern, (found) => {
            if (found !== entry.to) fixes.push({ said: said.trim(), written: entry.to })
            return entry.to
          })
        }
      }
      return { text: result, fixes }
    },
  }
}

export type Dictionary = ReturnType<typeof createDictionary>
