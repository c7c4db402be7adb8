// The user's writing styles, and which of them belongs to the application in front.

import { readEach, readList, textOrEmpty, textOrNull, texts, trimmedOrNull } from '../backend/read'
import { type ApiFetch, buildHeaders } from '../backend/request'
import { backendUrl } from '../build-settings'
import { notePublicNames } from './public-names'

export interface ToneListItem {
  id: string
  label: string
  description: string
  promptKeywords: string[]
  templateId: string | null
  copiedFromToneUid: string | null
}

/** An application that a style is for. */
export interface ToneApp {
  /** The uid of the assignment, not of the application. */
  uid: string
  platform: string
  packageId: string
  appLabel: string
}

export interface ToneWithApps {
  uid: string
  label: string
  /** How it writes: the prompt. */
  description: string
  /** "system" came with the account, "library" from a template, "custom" is the user's own. */
  source: string | null
  createdBy: string | null
  tag: string | null
  templateId: string | null
  copiedFromToneUid: string | null
  /** ISO text or milliseconds. */
  createdAt: string | number | null
  updatedAt: string | number | null
  apps: ToneApp[]
}

export interface ToneForApp {
  toneId: string | null
  appName: string
  toneLabel: string
  toneDescription: string
}

export async function fetchToneList(fetch: ApiFetch): Promise<ToneListItem[]> {
  const response = await fetch(backendUrl('/tone/list'), { method: 'GET', headers: buildHeaders() })
  return readList(response, 'The styles', (item) => {
    const id = trimmedOrNull(item.uid)
    const label = trimmedOrNull(item.label)
    if (!id || !label) return null
    return {
      id,
      label,
      description: textOrEmpty(item.promptDescription).trim(),
      promptKeywords: texts(item.promptKeywords),
      templateId: textOrNull(item.templateId),
      copiedFromToneUid: textOrNull(item.copiedFromToneUid),
    }
  })
}

const timeOrNull = (value: unknown): string | number | null =>
  typeof value === 'number' ? value : textOrNull(value)

/** A style that was made from a template keeps its name until somebody edits it. */
const hasPublicName = ({ source, createdAt, updatedAt }: ToneWithApps): boolean =>
  source === 'system' || (source === 'library' && createdAt !== null && createdAt === updatedAt)

export async function fetchTonesWithApps(fetch: ApiFetch, os: string): Promise<ToneWithApps[]> {
  const url = backendUrl(`/tone/with-apps?os=${encodeURIComponent(os)}`)
  const response = await fetch(url, { method: 'GET', headers: buildHeaders() })
  const tones = await readList<ToneWithApps>(response, 'The styles', (item) => {
    const uid = trimmedOrNull(item.uid)
    if (!uid) return null
    return {
      uid,
      label: textOrEmpty(item.label),
      description: textOrEmpty(item.description),
      source: textOrNull(item.source),
      createdBy: trimmedOrNull(item.createdBy),
      tag: trimmedOrNull(item.tag),
      templateId: trimmedOrNull(item.templateId),
      copiedFromToneUid: trimmedOrNull(item.copiedFromToneUid),
      createdAt: timeOrNull(item.createdAt),
      updatedAt: timeOrNull(item.updatedAt),
      apps: readEach(item.apps, (app) => ({
        uid: textOrEmpty(app.uid),
        platform: textOrEmpty(app.platform),
        packageId: textOrEmpty(app.packageId),
        appLabel: textOrEmpty(app.appLabel),
      })),
    }
  })
  notePublicNames(tones.filter(hasPublicName).map(({ label }) => label))
  return tones
}

/** The first style, in the backend's order, that has the application among its own. */
export function resolveToneForApp(tones: ToneWithApps[], packageId: string | null | undefined): ToneForApp {
  const wanted = packageId?.trim().toLowerCase()
  for (const tone of wanted ? tones : []) {
    const app = tone.apps.find(({ packageId }) => packageId.trim().toLowerCase() === wanted)
    if (!app) continue
    return {
      toneId: tone.uid,
      appName: app.appLabel || 'this application',
      toneLabel: tone.label,
      toneDescription: tone.description,
    }
  }
  return { toneId: null, appName: 'this application', toneLabel: 'neutral', toneDescription: '' }
}
