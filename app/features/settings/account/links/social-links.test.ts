/*
 * Checks the judging, reading and opening of social links against fixed addresses, with the error
 * messages compared word for word.
 */
import { expect, it } from 'vitest'
import { openableUrl, parseSocialLinks, type SocialPlatform, validateSocialUrl } from './social-links'

it.each<[SocialPlatform, string, string | null]>([
  ['linkedin', 'linkedin.com/in/ada', null],
  ['linkedin', 'https://WWW.LinkedIn.com/in/ada', null],
  ['x', 'mobile.twitter.com/ada', null],
  [
    'github',
    'git hub',
    "That doesn't look like a link. Paste your profile URL, like github.com/your-username",
  ],
  ['github', 'ftp://github.com/ada', 'Paste a web link instead, like github.com/your-username'],
  [
    'x',
    'https://notx.com/ada',
    "That's not a X link. Paste one from x.com or twitter.com, like x.com/your-handle",
  ],
])('judges the %s address %s', (platform, address, problem) => {
  expect(validateSocialUrl(platform, address)).toBe(problem)
})

it('shows one stored link for each platform, and opens only web addresses', () => {
  const stored = [' ', 'github.com/ada', 'https://www.github.com/other', 'example.com', 'http://x.com/ada']
  expect(parseSocialLinks(stored)).toEqual([
    { platform: 'github', url: 'https://github.com/ada' },
    { platform: 'x', url: 'https://example.com' },
  ])
  // The last one names x.com as its host, yet its protocol is javascript:, and the protocol
  // decides.
  const opened = ['github.com/ada', 'http://x.com/', 'file:///etc/passwd', 'javascript://x.com/%0Aalert(1)']
  expect(opened.map(openableUrl)).toEqual(['https://github.com/ada', 'http://x.com/', undefined, undefined])
})
