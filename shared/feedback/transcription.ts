import { withoutEndSlash } from '../address'
import { type ApiFetch, buildHeaders, readData } from '../backend/request'

export interface TranscriptionFeedbackBody {
  isAccurate: boolean
  /** Where the user gave it. */
  source: string
  /** The earlier answer that this one replaces. */
  uid?: string
  issues?: string[]
  comment?: string
  rawTranscript?: string
  polishedTranscript?: string
}

interface TranscriptionFeedbackRequest {
  apiFetch: ApiFetch
  backendBaseUrl: string | null
  body: TranscriptionFeedbackBody
}

/** Gives the uid under which the answer can be changed. Rejects when the request can't be made. */
export async function postTranscriptionFeedback({
  apiFetch,
  backendBaseUrl,
  body,
}: TranscriptionFeedbackRequest): Promise<{ ok: boolean; uid: string | null }> {
  const baseUrl = withoutEndSlash(backendBaseUrl ?? '')
  if (!baseUrl) return { ok: false, uid: null }
  const response = await apiFetch(`${baseUrl}/transcription-feedback`, {
    method: 'POST',
    headers: buildHeaders({ json: true }),
    body: JSON.stringify(body),
    // It doesn't name its take, and two may be judged alike.
    isEachMeant: true,
  })
  if (!response.ok) return { ok: false, uid: null }
  const { uid } = ((await readData(response)) ?? {}) as { uid?: unknown }
  return { ok: true, uid: (typeof uid === 'string' && uid.trim()) || null }
}
