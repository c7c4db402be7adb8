import type { Database } from 'better-sqlite3'
import type { MonthPace } from '../../ipc/schemas'
import { SPEECH_HISTORY_LOCAL_USER_ID } from '../../ipc/schemas/history'
import type { Prepare } from '../prepare'

// Counts and sums of the history, by owner and month of UTC. The database itself keeps them with every write, so
// that no answer has to look at all the takes.

const NUMBERS = ['takes', 'unsynced', 'paced', 'words', 'seconds']

/** What one row adds. Only spoken takes of a known length say something about the pace. */
function shareOf(row: string): string {
  const paced = `(${row}source_type = 'transcript' AND ${row}raw_wpm > 0 AND ${row}raw_word_count > 0
    AND ${row}duration_seconds > 0)`
  return `SELECT ${row}user_id AS user_id, substr(${row}created_at, 1, 7) AS month, 1 AS takes,
    ${row}synced <> 1 AS unsynced, ${paced} AS paced, ${paced} * ${row}raw_word_count AS words,
    ${paced} * ${row}duration_seconds AS seconds`
}

const count = (row: string, sign: '+' | '-') => `
  INSERT INTO history_totals ${shareOf(row)} WHERE true ON CONFLICT DO UPDATE SET
  ${NUMBERS.map((name) => `${name} = ${name} ${sign} excluded.${name}`).join(', ')};`

const TOTALS = `
CREATE TABLE IF NOT EXISTS history_totals (
  user_id TEXT NOT NULL,
  month TEXT NOT NULL,
  takes INTEGER NOT NULL,
  unsynced INTEGER NOT NULL,
  paced INTEGER NOT NULL,
  words REAL NOT NULL,
  seconds REAL NOT NULL,
  PRIMARY KEY (user_id, month)
) WITHOUT ROWID;
CREATE TRIGGER IF NOT EXISTS history_row_added AFTER INSERT ON history BEGIN ${count('new.', '+')} END;
CREATE TRIGGER IF NOT EXISTS history_row_deleted AFTER DELETE ON history BEGIN ${count('old.', '-')} END;
CREATE TRIGGER IF NOT EXISTS history_row_changed AFTER UPDATE OF
  user_id, created_at, synced, source_type, raw_wpm, raw_word_count, duration_seconds ON history
BEGIN ${count('old.', '-')} ${count('new.', '+')} END;
`

const COUNT_ALL = `
DELETE FROM history_totals;
INSERT INTO history_totals
  SELECT user_id, month, ${NUMBERS.map((name) => `SUM(${name})`).join(', ')}
  FROM (${shareOf('')} FROM history) GROUP BY user_id, month;
`

export function createHistoryTotals(connection: Database): void {
  connection.exec(TOTALS)
  const isRight = connection
    .prepare('SELECT (SELECT COUNT(*) FROM history) = (SELECT TOTAL(takes) FROM history_totals)')
    .pluck()
    .get()
  // A database from before the totals, or one that an earlier version has written to since.
  if (!isRight) connection.transaction(() => connection.exec(COUNT_ALL))()
}

/** Takes made while nobody was signed in count as those of whoever asks. */
export function countTakes(
  { prepare }: { prepare: Prepare },
  owner: string,
): { total: number; unsynced: number } {
  return prepare<{ total: number; unsynced: number }>(
    `SELECT COALESCE(SUM(takes), 0) AS total, COALESCE(SUM(unsynced), 0) AS unsynced
     FROM history_totals WHERE user_id IN (?, ?)`,
  ).get(owner, SPEECH_HISTORY_LOCAL_USER_ID)!
}

interface Pace {
  paced: number
  words: number
  seconds: number
}

const startOfLocalMonth = (year: number, month: number) => new Date(year, month - 1)

/** By month of local time: the hours between its ends and those of the UTC month are looked up and moved over. */
export function sumPaceByMonth(
  { prepare }: { prepare: Prepare },
  startOfMonth = startOfLocalMonth,
): MonthPace[] {
  const months = new Map<string, Pace>()
  const add = (month: string, { paced, words, seconds }: Pace, sign: 1 | -1) => {
    const sum = months.get(month) ?? { paced: 0, words: 0, seconds: 0 }
    months.set(month, {
      paced: sum.paced + sign * paced,
      words: sum.words + sign * words,
      seconds: sum.seconds + sign * seconds,
    })
  }
  const total = prepare<Pace & { month: string }>(
    `SELECT month, SUM(paced) AS paced, SUM(words) AS words, SUM(seconds) AS seconds
     FROM history_totals GROUP BY month HAVING SUM(paced) > 0`,
  )
  for (const row of total.all()) if (/^\d{4}-\d{2}$/.test(row.month)) add(row.month, row, 1)

  const between = prepare<Pace>(
    `SELECT TOTAL(paced) AS paced, TOTAL(words) AS words, TOTAL(seconds) AS seconds
     FROM (${shareOf('')} FROM history WHERE created_at >= ? AND created_at < ?)`,
  )
  const utcMonths = [...months.keys()]
  for (const month of new Set([...utcMonths, ...utcMonths.map((each) => neighbour(each, 1))])) {
    const [year, number] = month.split('-').map(Number) as [number, number]
    const utcStart = new Date(Date.UTC(year, number - 1)).toISOString()
    const localStart = startOfMonth(year, number).toISOString()
    if (localStart === utcStart) continue
    const before = neighbour(month, -1)
    const [from, to] = localStart < utcStart ? [before, month] : [month, before]
    const moved = between.get(...[localStart, utcStart].sort())!
    add(from, moved, -1)
    add(to, moved, 1)
  }
  return [...months]
    .filter(([, { paced }]) => paced > 0)
    .map(([month, { words, seconds }]) => ({ month, words, seconds }))
    .sort((a, b) => (a.month < b.month ? -1 : 1))
}

function neighbour(month: string, step: 1 | -1): string {
  const [year, number] = month.split('-').map(Number) as [number, number]
  return new Date(Date.UTC(year, number - 1 + step)).toISOString().slice(0, 7)
}
