// The user's dictionary on the backend.

import { asRecord, readBody, readList, textOrEmpty, trimmedOrNull } from '../backend/read'
import { type ApiFetch, type ApiResponse, buildHeaders } from '../backend/request'
import { backendUrl } from '../build-settings'

export interface DictionaryEntry {
  uid: string
  /** A misspelling, or several in one text; for a vocabulary word the word itself. */
  from: string
  to: string
  isActive: boolean
  isVocabulary?: boolean
}

const GONE = 404

type DictionaryWrite = { ok: true; data: DictionaryEntry } | { ok: false; status: number; message: string }
type DictionaryDelete = { ok: true; alsoDeleted?: unknown } | { ok: false; message: string }

export const dictionaryKeys = { all: ['dictionary'], list: ['dictionary', 'list'] } as const

/** A word that dictation should know, rather than a misspelling to put right. */
export const isVocabularyWord = ({ from, to, isVocabulary }: DictionaryEntry): boolean =>
  isVocabulary === true || from.trim().toLowerCase() === to.trim().toLowerCase()

/** A vocabulary word as it is to be written, also when only its capitals were put right. */
export const wordOf = ({ from, to, isVocabulary }: DictionaryEntry): string =>
  (isVocabulary ? from : to.trim()) || from

const send = (apiFetch: ApiFetch, method: string, path: string, body?: unknown): Promise<ApiResponse> =>
  apiFetch(backendUrl(`/user/dictionary${path}`), {
    method,
    headers: buildHeaders({ json: true }),
    ...(body !== undefined && { body: JSON.stringify(body) }),
  })

export async function fetchDictionaryList(apiFetch: ApiFetch): Promise<DictionaryEntry[]> {
  return readList(await send(apiFetch, 'GET', ''), 'The dictionary', (item) => {
    const uid = textOrEmpty(item.uid)
    if (!uid) return null
    return {
      uid,
      from: textOrEmpty(item.from),
      to: textOrEmpty(item.to),
      isActive: item.isActive !== false,
      ...(item.isVocabulary === true && { isVocabulary: true }),
    }
  })
}

async function readWrite(response: ApiResponse): Promise<DictionaryWrite> {
  const { data, message, error } = await readBody(response)
  if (response.ok && asRecord(data)) return { ok: true, data: data as DictionaryEntry }
  const { status } = response
  return { ok: false, status, message: trimmedOrNull(message) ?? trimmedOrNull(error) ?? `HTTP ${status}` }
}

export const createDictionaryEntry = async (
  apiFetch: ApiFetch,
  from: string,
  to: string,
  isVocabulary = false,
): Promise<DictionaryWrite> =>
  readWrite(
    await send(apiFetch, 'POST', '', {
      from: from.trim(),
      to: to.trim(),
      ...(isVocabulary && { isVocabulary: true }),
    }),
  )

export const updateDictionaryEntry = async (
  apiFetch: ApiFetch,
  uid: string,
  body: Partial<Pick<DictionaryEntry, 'from' | 'to' | 'isActive'>>,
): Promise<DictionaryWrite> => readWrite(await send(apiFetch, 'PUT', `/${encodeURIComponent(uid)}`, body))

export async function deleteDictionaryEntry(
  apiFetch: ApiFetch,
  { uid, alsoNotes = false }: { uid: string; alsoNotes?: boolean },
): Promise<DictionaryDelete> {
  const query = alsoNotes ? '?alsoNotes=true' : ''
  const response = await send(apiFetch, 'DELETE', `/${encodeURIComponent(uid)}${query}`)
  const { data, message } = await readBody(response)
  // One that was deleted on another device is gone as well.
  if (response.ok || response.status === GONE) return { ok: true, alsoDeleted: asRecord(data)?.alsoDeleted }
  return { ok: false, message: trimmedOrNull(message) ?? `HTTP ${response.status}` }
}
