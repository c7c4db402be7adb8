import type { ToneOption } from '../../backend/account/snapshot'

/** The style that a stored id or a name from the backend means: an id goes before a label. */
export function findTone(options: readonly ToneOption[], value: string | null): ToneOption | undefined {
  if (!value) return undefined
  return options.find(({ id }) => id === value) ?? options.find(({ label }) => label === value)
}
