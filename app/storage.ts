// What the window keeps for its next start. Without a storage it begins each time as if it were the first.

import { useEffect, useState } from 'react'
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

interface Written<Form> {
  key: string
  /** The fields in which somebody has written. */
  fields: Partial<Form>
  /** What was saved in them at that time. */
  over: Partial<Form>
  /** Whether it was written before the form was opened. */
  isEarlier: boolean
}

function recallWritten<Form>(key: string): Written<Form> {
  const stored = recallJson(key) as Pick<Written<Form>, 'fields' | 'over'> | null
  return { key, fields: {}, over: {}, ...stored, isEarlier: stored !== null }
}

/**
 * What somebody writes in a form, over what is saved there. It comes back whenever the form is opened, until it is saved:
 * closing the form, a restart and the end of the session take nothing away. Signing out does, as it clears the storage.
 */
export function useWritten<Form extends object>(name: string, saved: Form) {
  const key = `wembrix.written.${name}`
  const [latest, setLatest] = useState(() => recallWritten<Form>(key))
  // The form may go on with something else.
  const written = latest.key === key ? latest : recallWritten<Form>(key)
  if (written !== latest) setLatest(written)

  const { fields, over, isEarlier } = written
  const isAsSaved = (field: string, form: Partial<Form>): boolean =>
    JSON.stringify(form[field as keyof Form]) === JSON.stringify(saved[field as keyof Form])
  const unsaved = Object.entries(fields).filter(([field]) => !isAsSaved(field, fields))
  const isUnsaved = unsaved.length > 0
  const kept = isUnsaved ? JSON.stringify({ fields: Object.fromEntries(unsaved), over }) : null
  useEffect(() => (kept ? remember(key, kept) : forget(key)), [key, kept])

  return {
    form: { ...saved, ...fields },
    isUnsaved,
    isEarlier: isUnsaved && isEarlier,
    /** Whether something else has been saved since in the place of what was written. */
    isOutdated: unsaved.some(([field]) => !isAsSaved(field, over)),
    write(change: Partial<Form>): void {
      const before = Object.fromEntries(
        Object.keys(change).map((field) => [field, saved[field as keyof Form]]),
      )
      setLatest((current) => {
        if (current.key !== key) return current
        return {
          ...current,
          fields: { ...current.fields, ...change },
          over: { ...(before as Partial<Form>), ...current.over },
        }
      })
    },
    /** Shows what is saved again, which by now may be what was written. */
    forget(): void {
      forget(key)
      setLatest((current) => (current.key === key ? recallWritten(key) : current))
    },
  }
}
