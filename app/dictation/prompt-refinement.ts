// "Enhance Prompt": the backend words a prompt better, for a few credits.

import { useMutation } from '@tanstack/react-query'
import { asRecord, readBody, trimmedOrNull } from '../../shared/backend/read'
import type { ApiFetch } from '../../shared/backend/request'
import { PROMPT_REFINE_CREDITS_MESSAGE, UserFacingError } from '../api/errors'
import { postJson } from '../api/post'
import { useAuth } from '../api/session/auth'
import { applySidebarUsageDeduction } from './credit-balance'

const PAYMENT_REQUIRED = 402

export interface PromptRefinement {
  /** The prompt without blanks around it, which must not be empty. */
  prompt: string
  /** What the prompt is for. */
  source?: string
  fallbackMessage?: string
}

/** Gives the refined text, which may be the one that was sent. Only a refinement that arrives is charged for. */
export async function optimizePrompt(
  apiFetch: ApiFetch,
  { prompt, source, fallbackMessage = "Couldn't refine that prompt. Please try again." }: PromptRefinement,
): Promise<string> {
  const response = await postJson(apiFetch, '/prompt/optimize', { prompt, ...(source && { source }) })
  const { message, data } = await readBody(response)
  if (response.status === PAYMENT_REQUIRED) throw new UserFacingError(PROMPT_REFINE_CREDITS_MESSAGE)
  if (!response.ok) throw new Error(trimmedOrNull(message) ?? fallbackMessage)
  const optimized = trimmedOrNull(asRecord(data)?.optimized)
  if (!optimized) throw new Error(fallbackMessage)
  applySidebarUsageDeduction({ rawTranscript: prompt, billing: 'prompt_enhance' })
  return optimized
}

export function useOptimizePrompt() {
  const { apiFetch } = useAuth()
  return useMutation({ mutationFn: (refinement: PromptRefinement) => optimizePrompt(apiFetch, refinement) })
}
