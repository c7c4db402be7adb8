/*
 * Sends a prompt to be reworded and tells analytics what came of it. The hook keeps neither text:
 * the caller puts the result in place and, when it goes back to the old wording, calls
 * `reportUndone` itself.
 */
import { useAnalytics } from '../../../analytics/use-analytics'
import { type PromptRefinement, useOptimizePrompt } from '../../../dictation/prompt-refinement'
import { countEnhancedStats, countPromptStats } from '../prompt-text'

const REFINE_FAILED = "Couldn't refine that prompt. Please try again."

/** Which style is refined, for analytics. */
interface AboutRefinement {
  context: 'create' | 'edit'
  object_id?: string
  object_label?: string
}

/** Has a style's prompt worded better. */
export function useStyleRefinement(about: AboutRefinement, source?: PromptRefinement['source']) {
  const { capture } = useAnalytics()
  const { mutateAsync: optimize, isPending: isRefining } = useOptimizePrompt()
  const report = (more: Record<string, unknown>): void =>
    capture('prompt_enhanced', { ...about, feature: 'styles', object_type: 'style', ...more })
  return {
    isRefining,
    /** Gives the better prompt, or null when there is none. */
    async refine(prompt: string): Promise<string | null> {
      // A failed request rejects through to the caller, and no event is sent.
      const refined = await optimize({ prompt, source, fallbackMessage: REFINE_FAILED })
      // The comparison is exact, so even one changed space counts as a refinement.
      if (refined === prompt) return null
      report({ ...countPromptStats(prompt), ...countEnhancedStats(refined) })
      return refined
    },
    reportUndone: () => report({ reverted: true }),
  }
}
