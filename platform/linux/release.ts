import { createPublicKey, verify } from 'node:crypto'
import { isSemverLessThan } from '../../shared/version'

/** What the release feed announces. */
export interface Release {
  /** "2.0.1". */
  version: string
  /** The packed application, absolute or relative to the feed. */
  url: string
  /** Hex digest of that file. */
  sha512: string
  /** The maker's ed25519 signature of version and digest, base64. */
  signature: string
}

function isRelease(value: unknown): value is Release {
  const { version, url, sha512, signature } = Object(value)
  return (
    [version, url, sha512, signature].every((field) => typeof field === 'string') &&
    /^\d+\.\d+\.\d+$/.test(version) &&
    /^[0-9a-f]{128}$/.test(sha512)
  )
}

/** What the signature stands for: an old file can't be passed off as a new version. */
export const signedText = ({ version, sha512 }: Pick<Release, 'version' | 'sha512'>) =>
  `${version}\n${sha512}`

/** Reads an announcement; throws unless it comes from the holder of the key (base64 of its raw 32 bytes). */
export function readRelease(announcement: unknown, publicKey: string): Release {
  if (!isRelease(announcement)) throw new Error('The release feed announces nothing that can be read')
  const key = createPublicKey({
    key: { kty: 'OKP', crv: 'Ed25519', x: Buffer.from(publicKey, 'base64').toString('base64url') },
    format: 'jwk',
  })
  const signature = Buffer.from(announcement.signature, 'base64')
  if (!verify(null, Buffer.from(signedText(announcement)), key, signature)) {
    throw new Error('The release is not signed by its maker')
  }
  return announcement
}

export const isNewer = (version: string, than: string): boolean => isSemverLessThan(than, version)
