/*
 * Makes random ids with a prefix, and compares names regardless of case and outer spaces.
 */
import { randomBytes } from 'node:crypto'

export const newUid = (kind: string): string => `${kind}_${randomBytes(12).toString('hex')}`

export const sameName = (a: string, b: string): boolean => a.trim().toLowerCase() === b.trim().toLowerCase()
