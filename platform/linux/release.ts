import { createPublicKey, verify } from 'node:crypto'
import { z } from 'zod'

/** What the release feed announces. */
const releaseSchema = z.object({
  version: z.string().regex(/^\d+\.\d+\.\d+$/),
  /** The packed application, absolute or relative to the feed. */
  url: z.string(),
  /** Hex digest of that file. */
  sha512: z.string().regex(/^[0-9a-f]{128}$/),
  /** The maker's ed25519 signature of version and digest, base64. */
  signature: z.string(),
})
export type Release = z.output<typeof releaseSchema>

/** What the signature stands for: an old file can't be passed off as a new version. */
export const signedText = ({ version, sha512 }: Pick<Release, 'version' | 'sha512'>) =>
  `${version}\n${sha512}`

/** Reads an announcement; throws unless it comes from the holder of the key (base64 of its raw 32 bytes). */
export function readRelease(announcement: unknown, publicKey: string): Release {
  const release = releaseSchema.parse(announcement)
  const key = createPublicKey({
    key: { kty: 'OKP', crv: 'Ed25519', x: Buffer.from(publicKey, 'base64').toString('base64url') },
    format: 'jwk',
  })
  const signature = Buffer.from(release.signature, 'base64')
  if (!verify(null, Buffer.from(signedText(release)), key, signature)) {
    throw new Error('The release is not signed by its maker')
  }
  return release
}

export function isNewer(version: string, than: string): boolean {
  const [a, b] = [version, than].map((text) => text.split('.').map(Number))
  const difference = a!.map((part, index) => part - (b![index] ?? 0)).find((part) => part !== 0)
  return (difference ?? 0) > 0
}
