// The texts that came of what was tried out in the tour's first step. Each is one action done.

export interface OutputVersion {
  text: string
  /** A take gave it; what was typed or found in the history may be the same text once more. */
  isReported: boolean
}

type Versions = readonly OutputVersion[]

/** A text that was typed, or that the history holds. */
export function withSeen(versions: Versions, offered: string): Versions {
  const text = offered.trim()
  const isNew = text !== '' && !versions.some((version) => version.text === text)
  return isNew ? [...versions, { text, isReported: false }] : versions
}

/** What a take gave counts also when it reads as before: a good text has nothing to polish. */
export function withReported(versions: Versions, text: string): Versions {
  const last = versions.at(-1)
  const before = last?.text === text && !last.isReported ? versions.slice(0, -1) : versions
  return [...before, { text, isReported: true }]
}
