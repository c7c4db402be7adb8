// What the window keeps for its next start. Without a storage it begins each time as if it were the first.

import { parseJson } from '../shared/json'

export function recall(key: string): string | null {
  try {
    return localStorage.getItem(key)
  } catch {
    return null
  }
}

/** Reads a stored value; null when there is none, or when it can't be read. */
export function recallJson(key: string): unknown {
  return parseJson(recall(key) ?? '') ?? null
}

export function remember(key: string, value: string): void {
  try {
    localStorage.setItem(key, value)
  } catch {}
}

export function forget(key: string): void {
  try {
    localStorage.removeItem(key)
  } catch {}
}
