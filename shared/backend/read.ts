// Reading what the backend sends, which may lack anything.

import { type ApiResponse, readData } from './request'

export type Fields = Record<string, unknown>

export const asRecord = (value: unknown): Fields | null =>
  typeof value === 'object' && value !== null && !Array.isArray(value) ? (value as Fields) : null
export const asList = (value: unknown): unknown[] => (Array.isArray(value) ? value : [])
export const textOrEmpty = (value: unknown): string => (typeof value === 'string' ? value : '')
export const textOrNull = (value: unknown): string | null => (typeof value === 'string' ? value : null)
export const trimmedOrNull = (value: unknown): string | null => textOrEmpty(value).trim() || null
export const texts = (value: unknown): string[] => asList(value).filter((item) => typeof item === 'string')
export const finiteOrNull = (value: unknown): number | null =>
  Number.isFinite(value) ? (value as number) : null
/** A reply's whole body; one that does not parse is empty. */
export const readBody = async (response: ApiResponse): Promise<Fields> =>
  asRecord(await response.json().catch(() => null)) ?? {}

/** The records of a list that the reader accepts. */
export const readEach = <T>(value: unknown, read: (item: Fields) => T | null): T[] =>
  asList(value)
    .map((item) => asRecord(item))
    .map((item) => item && read(item))
    .filter((item): item is NonNullable<typeof item> => item !== null)

/** The reply's list. Rejects when there is none, or nothing in it is readable: that is not an empty list. */
export async function readList<T>(
  response: ApiResponse,
  what: string,
  read: (item: Fields) => T | null,
): Promise<T[]> {
  const data = response.ok ? await readData(response) : null
  const items = readEach(data, read)
  if (Array.isArray(data) && (items.length > 0 || data.length === 0)) return items
  throw new Error(`${what} could not be read (${response.status}).`)
}
