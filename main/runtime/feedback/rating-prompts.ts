/*
 * Posts the answer to a rating prompt, or its dismissal, as JSON and resolves to whether the
 * backend accepted it.
 */
import { type BackendPort, buildHeaders } from '../../../shared/backend/request'

export type RatingPrompt = 'csat' | 'nps'

async function post({ baseUrl, apiFetch }: BackendPort, path: string, body: object): Promise<boolean> {
  // No backend is configured, which looks the same to the caller as a refusal.
  if (!baseUrl) return false
  const headers = buildHeaders({ json: true })
  const response = await apiFetch(`${baseUrl}${path}`, {
    method: 'POST',
    headers,
    body: JSON.stringify(body),
  })
  return response.ok
}

/**
 * An empty comment or source is left out of the body, while a score of 0 is still sent.
 */
export const postProductFeedback = (
  backend: BackendPort,
  answer: { prompt: RatingPrompt; score: number; comment?: string; source?: string },
): Promise<boolean> =>
  post(backend, '/product-feedback', {
    prompt: answer.prompt,
    score: answer.score,
    ...(answer.comment && { comment: answer.comment }),
    ...(answer.source && { source: answer.source }),
  })

/** A prompt that was closed without an answer counts as shown. */
export const postRatingPromptDismissed = (backend: BackendPort, prompt: RatingPrompt): Promise<boolean> =>
  post(backend, '/rating-prompts/action', { prompt, action: 'dismissed' })
