import { countWords } from '../../../shared/credits/balance'

const SUMMARY_LENGTH = 72

/** A prompt in one line, for the style's card. */
export function summarizePrompt(prompt: string, whenBlank: string): string {
  const line = prompt.trim().replace(/\s+/g, ' ')
  if (line === '') return whenBlank
  return line.length > SUMMARY_LENGTH ? `${line.slice(0, SUMMARY_LENGTH).trimEnd()}...` : line
}

/** The length of a prompt, for the analytics, which never see its words. */
export const countPromptStats = (prompt: string) => ({
  prompt_word_count: countWords(prompt),
  prompt_char_count: prompt.trim().length,
})

export const countEnhancedStats = (prompt: string) => ({
  enhanced_word_count: countWords(prompt),
  enhanced_char_count: prompt.trim().length,
})
