import type { SessionStore } from './session-store'

type Fields = Record<string, unknown>

/** How this device listens, and by which keys: the account keeps that, but it also holds here at once. */
const NAMES = ['sttModel', 'useOneKeyForBoth', 'talkShortcut', 'dictationShortcut']

const isSame = (one: unknown, other: unknown): boolean => JSON.stringify(one) === JSON.stringify(other)

export const areChoices = (fields: Fields): boolean =>
  Object.keys(fields).every((name) => NAMES.includes(name))

/**
 * What the user has chosen on this device and the account doesn't have yet. It is kept beside the session, so that the
 * account's old values can't take its place, not even after a restart.
 */
export function createChoices(session: Pick<SessionStore, 'choices' | 'setChoices'>) {
  return {
    left: session.choices,
    /** Returns the choices among these fields. */
    add(fields: Fields): Fields {
      const chosen = Object.fromEntries(Object.entries(fields).filter(([name]) => NAMES.includes(name)))
      session.setChoices({ ...session.choices(), ...chosen })
      return chosen
    },
    /** Forgets the choices that the account has by now. */
    settle(record: Fields): void {
      const left = Object.entries(session.choices()).filter(([name, value]) => !isSame(value, record[name]))
      session.setChoices(Object.fromEntries(left))
    },
  }
}
