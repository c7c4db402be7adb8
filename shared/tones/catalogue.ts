// The user's writing styles, and which of them belongs to the application in front.

import { type ApiFetch, buildHeaders, readData } from '../backend/request'
import { backendUrl } from '../build-settings'

export interface ToneListItem {
  id: string
  label: string
  description: string
  promptKeywords: string[]
  templateId: string | null
  copiedFromToneUid: string | null
}

export interface ToneApp {
  packageId?: string
  appLabel?: string
}

/** As the backend sends it; the window reads further fields of the same items. */
export interface ToneWithApps {
  uid: string
  label: string
  description?: string
  apps?: ToneApp[]
}

export interface ToneForApp {
  toneId: string | null
  appName: string
  toneLabel: string
  toneDescription: string
}

interface WireTone {
  uid?: string
  label?: string
  promptDescription?: string
  promptKeywords?: string[]
  templateId?: string
  copiedFromToneUid?: string
}

export async function fetchToneList(fetch: ApiFetch): Promise<ToneListItem[]> {
  const response = await fetch(backendUrl('/tone/list'), { method: 'GET', headers: buildHeaders() })
  if (!response.ok) return []
  const items = ((await readData(response)) ?? []) as WireTone[]
  return items
    .map((item) => ({
      id: item.uid?.trim() ?? '',
      label: item.label?.trim() ?? '',
      description: item.promptDescription?.trim() ?? '',
      promptKeywords: item.promptKeywords ?? [],
      templateId: item.templateId ?? null,
      copiedFromToneUid: item.copiedFromToneUid ?? null,
    }))
    .filter((tone) => tone.id && tone.label)
}

export async function fetchTonesWithApps(fetch: ApiFetch, os: string): Promise<ToneWithApps[]> {
  const url = backendUrl(`/tone/with-apps?os=${encodeURIComponent(os)}`)
  const response = await fetch(url, { method: 'GET', headers: buildHeaders() })
  if (!response.ok) return []
  return ((await readData(response)) ?? []) as ToneWithApps[]
}

/** The first style, in the backend's order, that has the application among its own. */
export function resolveToneForApp(tones: ToneWithApps[], packageId: string | null | undefined): ToneForApp {
  const wanted = packageId?.trim().toLowerCase()
  for (const tone of wanted ? tones : []) {
    const app = tone.apps?.find((each) => (each.packageId ?? '').trim().toLowerCase() === wanted)
    if (!app) continue
    return {
      toneId: tone.uid,
      appName: app.appLabel ?? 'this application',
      toneLabel: tone.label,
      toneDescription: tone.description ?? '',
    }
  }
  return { toneId: null, appName: 'this application', toneLabel: 'neutral', toneDescription: '' }
}
