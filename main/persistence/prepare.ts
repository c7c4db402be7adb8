import type { Statement } from 'better-sqlite3'

/** Makes a statement of an SQL text; the same text gives the same statement for as long as the file is open. */
export type Prepare = <Row = unknown>(sql: string) => Statement<unknown[], Row>
