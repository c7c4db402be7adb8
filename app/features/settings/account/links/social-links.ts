// Where else a person can be found. The account keeps bare addresses: whose site it is shows in each of them.

export type SocialPlatform = 'linkedin' | 'github' | 'x'

export interface SocialLink {
  platform: SocialPlatform
  url: string
}

export const PLATFORM_ORDER: readonly SocialPlatform[] = ['linkedin', 'github', 'x']
export const PLATFORM_META: Record<SocialPlatform, { label: string }> = {
  linkedin: { label: 'LinkedIn' },
  github: { label: 'GitHub' },
  x: { label: 'X' },
}
const PLATFORM_DOMAINS: Record<SocialPlatform, readonly string[]> = {
  linkedin: ['linkedin.com'],
  github: ['github.com'],
  x: ['x.com', 'twitter.com'],
}
export const PLATFORM_EXAMPLES: Record<SocialPlatform, string> = {
  linkedin: 'linkedin.com/in/your-name',
  github: 'github.com/your-username',
  x: 'x.com/your-handle',
}

export function normalizeSocialUrl(text: string): string {
  const address = text.trim()
  return !address || /^[a-z][a-z\d+.-]*:\/\//i.test(address) ? address : `https://${address}`
}

const parse = (address: string): URL | null => {
  const url = normalizeSocialUrl(address)
  return URL.canParse(url) ? new URL(url) : null
}

const isWeb = ({ protocol }: URL): boolean => protocol === 'https:' || protocol === 'http:'

/** Says what is wrong with an address as one of this platform; null when nothing is. */
export function validateSocialUrl(platform: SocialPlatform, address: string): string | null {
  const example = PLATFORM_EXAMPLES[platform]
  const domains = PLATFORM_DOMAINS[platform]
  const url = parse(address)
  if (!url) return `That doesn't look like a link. Paste your profile URL, like ${example}`
  if (!isWeb(url)) return `Paste a web link instead, like ${example}`
  const host = url.hostname.toLowerCase()
  if (domains.some((domain) => host === domain || host.endsWith(`.${domain}`))) return null
  const { label } = PLATFORM_META[platform]
  return `That's not a ${label} link. Paste one from ${domains.join(' or ')}, like ${example}`
}

/** The platform whose site an address is on. One that is on none of them counts as X. */
export function inferPlatform(address: string): SocialPlatform {
  const host = parse(address)?.hostname.replace(/^www\./, '') ?? ''
  if (host.includes('linkedin.com')) return 'linkedin'
  return host.includes('github.com') ? 'github' : 'x'
}

/** Gives the first link for each platform. */
export function parseSocialLinks(addresses: readonly string[]): SocialLink[] {
  const links = new Map<SocialPlatform, SocialLink>()
  for (const address of addresses) {
    const platform = inferPlatform(address)
    if (address.trim() && !links.has(platform)) {
      links.set(platform, { platform, url: normalizeSocialUrl(address) })
    }
  }
  return [...links.values()]
}

/** The address that a click on a link opens. Whatever else is stored opens nothing. */
export function openableUrl(address: string): string | undefined {
  const url = parse(address)
  return url && isWeb(url) ? url.href : undefined
}
