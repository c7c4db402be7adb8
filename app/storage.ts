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

const isSame = (one: unknown, other: unknown): boolean => JSON.stringify(one) === JSON.stringify(other)

function recallWritten<Form>(key: string): Written<Form> {
  const stored = recallJson(key) as Pick<Written<Form>, 'fields' | 'over'> | null
  return { key, fields: {}, over: {}, ...stored, isEarlier: stored !== null }
}

/** Only what isn't saved by now, here or on another device. */
function withoutSaved<Form extends object>(written: Written<Form>, saved: Form): Written<Form> {
  const fields = Object.keys(written.fields) as (keyof Form)[]
  const unsaved = fields.filter((field) => !isSame(written.fields[field], saved[field]))
  if (unsaved.length === fields.length) return written
  const pick = (form: Partial<Form>) =>
    Object.fromEntries(unsaved.map((field) => [field, form[field]])) as Partial<Form>
  return {
    ...written,
    fields: pick(written.fields),
    over: pick(written.over),
    isEarlier: written.isEarlier && unsaved.length > 0,
  }
}

/** The open forms, told by the key of what is forgotten: one of the same name may have been opened meanwhile. */
const openForms = new Set<(forgotten: string) => void>()

/**
 * What somebody writes in a form, over what is saved there. It comes back whenever the form is opened, until it is saved:
 * closing the form, a restart and the end of the session take nothing away. Signing out does, as it clears the storage.
 */
export function useWritten<Form extends object>(name: string, saved: Form) {
  const key = `wembrix.written.${name}`
  const [latest, setLatest] = useState(() => recallWritten<Form>(key))
  // The form may have been given another name, as for the next style.
  const written = withoutSaved(latest.key === key ? latest : recallWritten<Form>(key), saved)
  if (written !== latest) setLatest(written)

  const { fields, over, isEarlier } = written
  const unsaved = Object.keys(fields) as (keyof Form)[]
  const isUnsaved = unsaved.length > 0
  const kept = isUnsaved ? JSON.stringify({ fields, over }) : null
  useEffect(() => (kept ? remember(key, kept) : forget(key)), [key, kept])
  useEffect(() => {
    const empty = (forgotten: string) =>
      setLatest((current) => (current.key === forgotten ? recallWritten(forgotten) : current))
    openForms.add(empty)
    return () => void openForms.delete(empty)
  }, [])

  return {
    form: { ...saved, ...fields },
    isUnsaved,
    isEarlier,
    /** Whether something else has been saved since in the place of what was written. */
    isOutdated: unsaved.some((field) => !isSame(over[field], saved[field])),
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
    /** Shows what is saved again, wherever this form is open. */
    forget(): void {
      forget(key)
      for (const empty of openForms) empty(key)
    },
  }
}
