import type { ToneWithApps } from '../../../../shared/tones/catalogue'

/** Whether a style is worth sharing: everybody has the default styles and the templates already. */
export const canShareStyle = (
  { source, createdBy }: Pick<ToneWithApps, 'source' | 'createdBy'>,
  isUntouchedCopy = false,
): boolean => source !== 'system' && !isUntouchedCopy && createdBy !== null
