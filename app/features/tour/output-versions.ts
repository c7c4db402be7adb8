// The texts that people made in the tour's first step. Each counts as one action that is done.

export interface OutputVersion {
  text: string
  /** Whether a take reported the text. One that was typed, or found in the history, may be the same text once more. */
  isReported: boolean
}

type Versions = readonly OutputVersion[]

/** Adds a text that was typed or found in the history, unless it is there already. */
export function withSeen(versions: Versions, offered: string): Versions {
  const text = offered.trim()
  const isNew = text !== '' && !versions.some((version) => version.text === text)
  return isNew ? [...versions, { text, isReported: false }] : versions
}

/**
 * Adds a text that a take reported. It counts even when it is the same as before: a good text has nothing to polish.
 */
export function withReported(versions: Versions, text: string): Versions {
  const last = versions.at(-1)
  const before = last?.text === text && !last.isReported ? versions.slice(0, -1) : versions
  return [...before, { text, isReported: true }]
}
