/*
 * Builds a first persona in Markdown from the profile's answers and counts the words of such
 * texts, leaving out what is blank.
 */
import { inferPlatform, PLATFORM_META } from '../links/social-links'

export const PERSONA_WORD_LIMIT = 100

interface PersonaSource {
  name: string
  email: string
  designation: string
  company: string
  socialLinks: readonly string[]
}

/** A first persona from what is known of somebody, as Markdown. */
export function buildPersonaTemplate(source: PersonaSource): string {
  const [name, email, role, company] = [source.name, source.email, source.designation, source.company].map(
    (text) => text.trim(),
  )
  // A role of Designer and a company of Northwind give "working as Designer at Northwind"; with
  // neither this is '', and the sentence ends without a comma.
  const work = [role && `working as ${role}`, company && `at ${company}`].filter(Boolean).join(' ')
  const links = source.socialLinks.map((url) => url.trim()).filter(Boolean)
  return [
    '## About me',
    `${name ? `I'm **${name}**` : "I'm a Wembrix user"}${work && `, ${work}`}.`,
    ...(email ? ['', `You can reach me at ${email}.`] : []),
    ...(links.length > 0 ? ['', '## Find me online'] : []),
    ...links.map((url) => `- [${PLATFORM_META[inferPlatform(url)].label}](${url})`),
    '',
    '## How I communicate',
    "_Describe your tone, quirks, dos and don'ts here._",
  ].join('\n')
}

/** Counts the words of a text; the marks of Markdown are none. */
export function countWords(markdown: string): number {
  // Marks become blanks instead of vanishing, so "well-known" counts as two words.
  const text = markdown.replace(/[#*_>`\-[\]()]/g, ' ').trim()
  return text ? text.split(/\s+/).length : 0
}
