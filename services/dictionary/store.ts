/*
 * Keeps each account's taught words in SQLite and writes them into dictated text. Rows are turned
 * into entries by toEntry, and both create and update go through save, which refuses a word that
 * another entry of the account has. For a text, apply expands the active entries into pairs of
 * said and written, and replaces them one pair after another.
 */
import type { Database } from 'better-sqlite3'
import { isVocabularyWord } from '../../shared/dictionary/entries'
import { newUid, sameName } from '../names'
import { phrasePattern } from '../restyle/phrase'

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

interface Taught {
  said: string
  written: string
}

/** One entry may list several misspellings. */
function taughtBy(entry: Entry): Taught[] {
  if (!entry.isActive) return []
  // A vocabulary word stays whole, even with a comma in it. Otherwise "teh, hte;" written as "the"
  // gives two pairs, and the blank piece after the semicolon is dropped.
  const said = isVocabularyWord(entry) ? [entry.from] : entry.from.split(/[,;\n]/)
  return said.map((each) => ({ said: each.trim(), written: entry.to })).filter(({ said }) => said)
}

/**
 * Tested against the text before a match. Quotes, brackets and spaces may stand between the end
 * mark and the match, but no letter or digit.
 */
const BEGINS_SENTENCE = /(?:^|[.!?…:\n])[^\p{L}\p{N}]*$/u

/** "Colour" that begins a sentence becomes "Color". Where only the case was taught, "Npm" becomes "npm". */
function inPlaceOf(found: string, before: string, { said, written }: Taught): string {
  const isLarge = /^\p{Lu}/u.test(found) && BEGINS_SENTENCE.test(before)
  // A spelling taught with a capital anywhere in it is left exactly as it is, even where a
  // sentence begins.
  const mayBeLarge = written === written.toLowerCase() && !sameName(said, written)
  return isLarge && mayBeLarge ? written[0]!.toUpperCase() + written.slice(1) : written
}

/** The words that each account has taught. */
export function createDictionary(db: Database) {
  db.exec(`create table if not exists dictionary (
    uid text primary key, userId text not null, said text not null, written text not null,
    isActive integer not null, isVocabulary integer not null)`)
  // Newest first, which is also the order in which apply works. A changed entry keeps its rowid
  // and so its place.
  const rows = db.prepare<[string], Row>('select * from dictionary where userId = ? order by rowid desc')
  const write = db.prepare(`insert into dictionary values
    (@uid, @userId, @from, @to, @isActive, @isVocabulary)
    on conflict (uid) do update set said = @from, written = @to, isActive = @isActive, isVocabulary = @isVocabulary`)
  const list = (userId: string): Entry[] => rows.all(userId).map(toEntry)

  function save(userId: string, entry: Entry): Entry | null {
    // The entry itself is left out, or else an update that keeps its word would clash with its own
    // row.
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
    update(userId: string, entry: Entry, changes: Partial<Entry>): Entry | null {
      // The vocabulary flag can be lost here but not gained: only create can set it.
      const changed = { ...entry, ...changes }
      // A word that was given a misspelling has become a correction.
      const isVocabulary = entry.isVocabulary && sameName(changed.from, changed.to)
      return save(userId, { ...changed, isVocabulary })
    },
    remove: (userId: string, uid: string): boolean =>
      db.prepare('delete from dictionary where userId = ? and uid = ?').run(userId, uid).changes > 0,

    /** Writes every misspelling as it was taught. */
    apply(userId: string, text: string): { text: string; fixes: Taught[] } {
      const fixes: Taught[] = []
      let result = text
      // Each pair works on the result of those before it, so a later pair can change what an
      // earlier one wrote.
      for (const taught of list(userId).flatMap(taughtBy)) {
        // The position arrives as the second argument only if the pattern has no capturing groups;
        // phrasePattern must keep to that.
        result = result.replace(phrasePattern(taught.said), (found, at: number, all: string) => {
          const written = inPlaceOf(found, all.slice(0, at), taught)
          // A match that already reads as taught is no fix. The same pair is listed once for each
          // place it changed.
          if (found !== written) fixes.push(taught)
          return written
        })
      }
      return { text: result, fixes }
    },
  }
}

export type Dictionary = ReturnType<typeof createDictionary>
