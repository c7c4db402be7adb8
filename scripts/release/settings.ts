import { createPrivateKey, createPublicKey, type KeyObject } from 'node:crypto'
import { readFileSync } from 'node:fs'
import { settings as known, type Settings } from '../../shared/build-settings'

const HOW = `A release needs two files that are no part of the repository, named in the environment:
  WEMBRIX_RELEASE_SETTINGS  the settings of shared/build-settings.ts, as JSON
  WEMBRIX_RELEASE_KEY       the key that signs every release: openssl genpkey -algorithm ed25519 -out FILE`

/** Who makes the release: the services that it works with, and the key that installed ones know it by. */
export function readMaker(env: NodeJS.ProcessEnv): { settings: Settings; key: KeyObject } {
  const { WEMBRIX_RELEASE_SETTINGS, WEMBRIX_RELEASE_KEY } = env
  if (!WEMBRIX_RELEASE_SETTINGS || !WEMBRIX_RELEASE_KEY) throw new Error(HOW)
  const key = readKey(WEMBRIX_RELEASE_KEY)
  const { x } = createPublicKey(key).export({ format: 'jwk' })
  const releasePublicKey = Buffer.from(x!, 'base64url').toString('base64')
  const given = readSettings(WEMBRIX_RELEASE_SETTINGS)
  return { settings: checkSettings({ ...given, releasePublicKey }), key }
}

function readKey(file: string): KeyObject {
  try {
    const key = createPrivateKey(readFileSync(file))
    if (key.asymmetricKeyType === 'ed25519') return key
  } catch {
    // It is no key at all, or isn't there.
  }
  throw new Error(`${file} holds no ed25519 key.\n${HOW}`)
}

function readSettings(file: string): Record<string, unknown> {
  try {
    return JSON.parse(readFileSync(file, 'utf8'))
  } catch (error) {
    throw new Error(`${file} holds no settings: ${(error as Error).message}\n${HOW}`)
  }
}

/** A release can't be told anything afterwards, so nothing may be missing, misspelt or readable on its way. */
export function checkSettings(given: Record<string, unknown>): Settings {
  const names = new Set([...Object.keys(known), ...Object.keys(given)])
  const faults = [...names].flatMap((name) => {
    const expected = known[name as keyof Settings]
    const value = given[name]
    if (expected === undefined) return `${name} is no setting`
    if (value === undefined) return `${name} is missing`
    if (typeof value !== typeof expected || Array.isArray(value) !== Array.isArray(expected))
      return `${name} must be ${Array.isArray(expected) ? 'a list' : 'a text'}`
    const isAddress = name.endsWith('Url') || name === 'analyticsHost'
    return isAddress && value && !isSafe(String(value)) ? `${name} must begin with https://` : []
  })
  if (faults.length > 0) throw new Error(`The release settings are not complete:\n  ${faults.join('\n  ')}`)
  return given as unknown as Settings
}

function isSafe(address: string): boolean {
  if (!URL.canParse(address)) return false
  const { protocol, hostname } = new URL(address)
  // Nothing leaves the machine when a release is tried out on it.
  return protocol === 'https:' || hostname === '127.0.0.1'
}
