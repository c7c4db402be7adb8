import type { ToneWithApps } from '../../../../shared/tones/catalogue'
import { MAX_STYLE_PROMPT_LENGTH } from '../../../api/tones/client'

export { MAX_STYLE_PROMPT_LENGTH }
export const MIN_STYLE_NAME_LENGTH = 2
export const MAX_STYLE_NAME_LENGTH = 45
export const MIN_STYLE_PROMPT_LENGTH = 5

/** Whether one of the styles has this name, in small letters or capitals. */
export const hasName = (tones: readonly ToneWithApps[], name: string): boolean =>
  tones.some(({ label }) => label.trim().toLowerCase() === name.trim().toLowerCase())
