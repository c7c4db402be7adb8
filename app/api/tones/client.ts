// Reading and changing the user's writing styles, and which applications they belong to.

import { toBackendUserUid } from '../../../shared/account/uid'
import {
  asRecord,
  type Fields,
  readBody,
  readList,
  textOrEmpty,
  trimmedOrNull,
} from '../../../shared/backend/read'
import { type ApiFetch, type ApiResponse, buildHeaders, readData } from '../../../shared/backend/request'
import { backendUrl } from '../../../shared/build-settings'
import { notePublicNames } from '../../../shared/tones/public-names'
import { normalizeToneUsagePackageId } from '../../../shared/tones/usage'
import { UserFacingError } from '../errors'

export { fetchToneList, fetchTonesWithApps } from '../../../shared/tones/catalogue'

export const MAX_STYLE_PROMPT_LENGTH = 2000
export const DUPLICATE_LABEL_FALLBACK =
  'You already have a style with this name. Rename or remove it before making a copy.'

/** The backend rejected the style's prompt; the editors mark the field. */
export class TonePromptValidationError extends UserFacingError {
  override name = 'TonePromptValidationError'
}

interface ReadyMadeTone {
  uid: string
  label: string
  tag: string | null
  templateId: string | null
}

export interface LibraryTone extends ReadyMadeTone {
  promptDescription: string
}

/** A style that the user has put away. */
export interface ArchivedTone extends ReadyMadeTone {
  description: string
  source: string
}

export interface ToneCategory {
  label: string
  colorCode: string
}

export interface ToneWrite {
  label: string
  promptDescription: string
  copiedFromToneUid?: string
}

export interface InstalledAppMapping {
  platform: string
  packageId: string
  toneUid: string
  appLabel?: string
}

export interface ToneRevertResult {
  reverted: boolean
  deletedCopyUid: string | null
  reassignedApps: number
  original: ({ uid: string } & Fields) | null
}

export interface ToneShareLink {
  shareId: string
  shareUrl: string
  toneUid: string
  label: string
}

export interface SharedToneCopy {
  uid: string
  label: string
  sharedByName: string | null
}

const segment = encodeURIComponent

function send(apiFetch: ApiFetch, method: string, path: string, body?: unknown): Promise<ApiResponse> {
  return apiFetch(backendUrl(path), {
    method,
    headers: buildHeaders({ json: body !== undefined }),
    ...(body !== undefined && { body: JSON.stringify(body) }),
  })
}

async function readToneErrorMessage(response: ApiResponse, fallback: string): Promise<string> {
  const { message, error } = await readBody(response)
  return trimmedOrNull(message) ?? trimmedOrNull(error) ?? fallback
}

async function throwToneError(response: ApiResponse, fallback: string): Promise<never> {
  const message = await readToneErrorMessage(response, fallback)
  throw response.status === 400 ? new TonePromptValidationError(message) : new Error(message)
}

async function throwToneRequestError(
  response: ApiResponse,
  fallback: string,
  duplicate?: string,
): Promise<never> {
  if (duplicate && response.status === 409) throw new UserFacingError(duplicate)
  throw new Error(await readToneErrorMessage(response, fallback))
}

async function throwShareError(response: ApiResponse, fallback: string): Promise<never> {
  throw new UserFacingError(await readToneErrorMessage(response, fallback))
}

async function fetchItems<T>(
  apiFetch: ApiFetch,
  path: string,
  what: string,
  read: (item: Fields) => T | null,
): Promise<T[]> {
  return readList(await send(apiFetch, 'GET', path), what, read)
}

/** Reads what templates and styles have in common. Null stands for one without an id, which can't be added. */
function readReadyMade<T>(item: Fields, more: T): (ReadyMadeTone & T) | null {
  const uid = trimmedOrNull(item.uid)
  if (!uid) return null
  const { label, tag, templateId } = item
  return {
    uid,
    label: textOrEmpty(label),
    tag: trimmedOrNull(tag),
    templateId: trimmedOrNull(templateId),
    ...more,
  }
}

export async function fetchLibraryTones(
  apiFetch: ApiFetch,
  category?: string | null,
): Promise<LibraryTone[]> {
  const templates = await fetchItems(
    apiFetch,
    category && category !== 'all' ? `/tone/library?category=${segment(category)}` : '/tone/library',
    'The templates',
    (item) =>
      readReadyMade(item, {
        promptDescription: textOrEmpty(item.promptDescription),
      }),
  )
  notePublicNames(templates.map(({ label }) => label))
  return templates
}

export const fetchToneCategories = (apiFetch: ApiFetch): Promise<ToneCategory[]> =>
  fetchItems(apiFetch, '/tone/categories', 'The categories', (item) => ({
    label: textOrEmpty(item.label),
    colorCode: textOrEmpty(item.colorCode).trim(),
  }))

export const fetchArchivedTones = (apiFetch: ApiFetch): Promise<ArchivedTone[]> =>
  fetchItems(apiFetch, '/tone/archived', 'The archived styles', (item) =>
    readReadyMade(item, { description: textOrEmpty(item.description), source: textOrEmpty(item.source) }),
  )

/** Creates a style, and gives its uid. */
export async function createTone(apiFetch: ApiFetch, tone: ToneWrite): Promise<string> {
  const response = await send(apiFetch, 'POST', '/tone', tone)
  if (!response.ok) return throwToneError(response, 'Failed to create style.')
  return textOrEmpty(asRecord(await readData(response))?.uid).trim()
}

export async function updateTone(
  apiFetch: ApiFetch,
  uid: string,
  { label, promptDescription }: ToneWrite,
): Promise<true> {
  const response = await send(apiFetch, 'PUT', `/tone/${segment(uid)}`, { label, promptDescription })
  return response.ok || throwToneError(response, 'Failed to save style changes.')
}

/** Deletes a style. It rejects with a plain record, by whose status the screens tell a style that is gone already. */
export async function deleteTone(apiFetch: ApiFetch, uid: string): Promise<true> {
  const response = await send(apiFetch, 'DELETE', `/tone/${segment(uid)}`)
  if (response.ok) return true
  const { statusCode, error, message } = await readBody(response)
  throw { statusCode: statusCode ?? response.status, message: error ?? message ?? 'Failed to delete tone.' }
}

export async function archiveTone(apiFetch: ApiFetch, toneUid: string): Promise<true> {
  const response = await send(apiFetch, 'POST', '/tone/archive', { toneUid })
  return response.ok || throwToneRequestError(response, 'Failed to move style to templates.')
}

export async function unarchiveTone(apiFetch: ApiFetch, toneUid: string): Promise<true> {
  const response = await send(apiFetch, 'POST', '/tone/unarchive', { toneUid })
  return response.ok || throwToneRequestError(response, 'Failed to restore style.', DUPLICATE_LABEL_FALLBACK)
}

async function copyTemplate(apiFetch: ApiFetch, promptUid: string, fallback: string): Promise<string | null> {
  const response = await send(apiFetch, 'POST', '/tone/from-template', { promptUid })
  if (!response.ok) return throwToneRequestError(response, fallback, DUPLICATE_LABEL_FALLBACK)
  return trimmedOrNull(asRecord(await readData(response))?.uid)
}

export async function createToneFromTemplate(apiFetch: ApiFetch, promptUid: string): Promise<true> {
  await copyTemplate(apiFetch, promptUid, 'Failed to copy style.')
  return true
}

export async function createToneFromTemplateWithData(apiFetch: ApiFetch, promptUid: string) {
  return { ok: true as const, toneUid: await copyTemplate(apiFetch, promptUid, 'Failed to add style.') }
}

export async function upsertInstalledApp(apiFetch: ApiFetch, mapping: InstalledAppMapping): Promise<true> {
  const { appLabel, ...app } = mapping
  const response = await send(apiFetch, 'PUT', '/tone/installed-app', {
    ...app,
    ...(appLabel && { appLabel }),
  })
  return response.ok || throwToneRequestError(response, 'Failed to assign the app to this style.')
}

export async function deleteToneUsageForUserPackageTone(owner: string, packageId: string, toneUid: string) {
  const userUid = toBackendUserUid(owner)
  const tone = toneUid.trim()
  if (!userUid || !tone) return
  await window.conveyor.db.deleteToneUsage({
    userUid,
    packageId: normalizeToneUsagePackageId(packageId),
    toneUid: tone,
  })
}

/**
 * Takes an application out of a style. This device also forgets how often the style was used there, unless its disk is
 * full.
 */
export async function deleteInstalledApp(apiFetch: ApiFetch, uid: string): Promise<true> {
  const response = await send(apiFetch, 'DELETE', `/tone/installed-app/${segment(uid)}`)
  if (!response.ok) return throwToneRequestError(response, 'Failed to unassign the app from this style.')
  const body = await readBody(response)
  const removed = asRecord(body.data) ?? body
  const owner = trimmedOrNull(removed.owner)
  const packageId = trimmedOrNull(removed.packageId)
  const toneUid = trimmedOrNull(removed.tone) ?? trimmedOrNull(removed.toneUid)
  if (owner && packageId && toneUid)
    await deleteToneUsageForUserPackageTone(owner, packageId, toneUid).catch(() => {})
  return true
}

export async function revertTone(apiFetch: ApiFetch, uid: string): Promise<ToneRevertResult> {
  const response = await send(apiFetch, 'POST', `/tone/revert/${segment(uid)}`)
  if (!response.ok) throw new Error(await readToneErrorMessage(response, 'Failed to revert style.'))
  const data = (asRecord(await readData(response)) ?? {}) as Partial<ToneRevertResult>
  return {
    reverted: data.reverted ?? true,
    deletedCopyUid: data.deletedCopyUid ?? null,
    reassignedApps: data.reassignedApps ?? 0,
    original: data.original ?? null,
  }
}

export async function shareTone(apiFetch: ApiFetch, toneUid: string): Promise<ToneShareLink> {
  const failed = 'Failed to create a share link for this style.'
  const response = await send(apiFetch, 'POST', '/tone/share', { toneUid })
  if (!response.ok) return throwShareError(response, failed)
  const data = asRecord(await readData(response))
  const shareId = textOrEmpty(data?.shareId)
  const shareUrl = textOrEmpty(data?.shareUrl)
  if (!shareId || !shareUrl) throw new Error(failed)
  return {
    shareId,
    shareUrl,
    toneUid: textOrEmpty(data?.toneUid) || toneUid,
    label: textOrEmpty(data?.label),
  }
}

export async function createToneFromShare(apiFetch: ApiFetch, shareId: string): Promise<SharedToneCopy> {
  const failed = 'Failed to add this style.'
  const response = await send(apiFetch, 'POST', '/tone/from-share', { shareId })
  if (!response.ok) return throwShareError(response, failed)
  const data = asRecord(await readData(response))
  const uid = textOrEmpty(data?.uid)
  if (!uid) throw new Error(failed)
  return { uid, label: textOrEmpty(data?.label), sharedByName: (data?.sharedByName as string) ?? null }
}

export async function seedInstalledApps(
  apiFetch: ApiFetch,
  os: string,
  apps: { packageId: string; appLabel: string }[],
): Promise<boolean> {
  return (await send(apiFetch, 'POST', '/user/installed-apps?sync=true', { os, apps })).ok
}
