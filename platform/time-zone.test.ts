import { copyFileSync, mkdtempSync, rmSync, symlinkSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterEach, beforeEach, expect, it } from 'vitest'
import { resolveLocalTimezone } from '../shared/backend/request'
import { readTimeZone } from './time-zone'

const ZONES = '/usr/share/zoneinfo'
const given = process.env.TZ
let folder: string
beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), 'time-zone-'))
  delete process.env.TZ
})
afterEach(() => {
  rmSync(folder, { recursive: true })
  if (given === undefined) delete process.env.TZ
  else process.env.TZ = given
})

function readLink(zone: string): string | null {
  const rules = join(folder, zone.replaceAll('/', '-'))
  symlinkSync(join(ZONES, zone), rules)
  return readTimeZone(rules)
}

it('tells every place by the name that Intl has for it', () => {
  const names = [...Intl.supportedValuesOf('timeZone'), 'Etc/UTC']
  const inIntl = (timeZone: string) => new Intl.DateTimeFormat('en', { timeZone }).resolvedOptions().timeZone
  expect(names.map(readLink)).toEqual(names.map(inIntl))
})

it('leaves to Intl whatever names no place', () => {
  const copy = join(folder, 'copy')
  copyFileSync(join(ZONES, 'Asia/Tokyo'), copy)
  const here = resolveLocalTimezone()
  expect(readTimeZone(copy)).toBe(here)
  expect(readTimeZone(join(folder, 'missing'))).toBe(here)
  expect(readLink('posixrules')).toBe(here)
  process.env.TZ = 'Europe/Rome'
  expect(readLink('Asia/Tokyo')).toBe(resolveLocalTimezone())
})
