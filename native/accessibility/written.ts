// What stands before the caret in a program that shows nobody its text: what was put or typed there last, as long as no
// key has moved the caret since.

import { spacesAround } from '../../shared/text/spacing'

/** So much is remembered of it. */
const REMEMBERED = 100

export interface Written {
  /** By this program, ... */
  put: string
  /** ... and then by the user: "a" for each character that a blank belongs behind, and a blank for each other one. */
  typed: string
}

export const NOTHING: Written = { put: '', typed: '' }

export const afterPut = (text: string): Written => ({ put: text.slice(-REMEMBERED), typed: '' })

export function afterCharacter({ put, typed }: Written, character: string): Written {
  // The character itself may be part of a password.
  const { before } = spacesAround('a', { before: put + typed + character, after: '' })
  return { put, typed: (typed + (before ? 'a' : ' ')).slice(-REMEMBERED) }
}

export const afterBackSpace = ({ put, typed }: Written): Written =>
  typed ? { put, typed: typed.slice(0, -1) } : { put: put.slice(0, -1), typed }

/** Empty when nobody knows. What is typed may be commands in some programs. */
export const textBefore = ({ put, typed }: Written, typesCommands: boolean): string =>
  typed && typesCommands ? '' : put + typed
