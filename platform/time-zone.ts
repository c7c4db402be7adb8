import { readlinkSync } from 'node:fs'
import { resolveLocalTimezone } from '../shared/backend/request'

/** Names such as "Europe/Berlin". Those of another form, such as "CET", have a newer one that `Intl` knows. */
const PLACE = /^[A-Z]\w+(\/[\w+-]+)+$/

/**
 * The name of this computer's time zone, from the link to its rules. `Intl` is only asked where that doesn't tell: it
 * keeps 8 MB of the core's memory from then on.
 */
export function readTimeZone(rules = '/etc/localtime'): string | null {
  // The application was started with a time zone of its own.
  if (process.env.TZ !== undefined) return resolveLocalTimezone()
  const name = linkedZone(rules)
  if (name === 'Etc/UTC') return 'UTC'
  return PLACE.test(name) ? name : resolveLocalTimezone()
}

function linkedZone(rules: string): string {
  try {
    return readlinkSync(rules).split('/zoneinfo/')[1] ?? ''
  } catch {
    // Some systems have a copy of the rules here.
    return ''
  }
}
