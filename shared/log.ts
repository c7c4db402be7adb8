/** The details never carry what was said. */
export type RuntimeLog = (
  level: 'error' | 'warn' | 'log',
  message: string,
  details?: Record<string, unknown>,
) => void
