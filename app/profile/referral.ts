// Where somebody heard of Wembrix: a category, and mostly one closer answer. The account keeps both in one text.

/** The closer answers that each category offers. */
const HEARD_SPECIFIC: Record<string, readonly string[]> = {
  'Search Engine': ['Google', 'Bing', 'DuckDuckGo', 'Other'],
  'Social Media': ['Twitter / X', 'LinkedIn', 'Instagram', 'Reddit', 'Other'],
  'Friend or Colleague': ['Direct referral', 'Other'],
  YouTube: ['YouTube Search', 'Recommended video', 'Other'],
  'Newsletter / Blog': ['Tech newsletter', 'Blog post', 'Other'],
  Other: [],
}
export const HEARD_CATEGORIES = Object.keys(HEARD_SPECIFIC)

/** The closer answers to a category. For one that the user has typed there are none. */
export const specificSourcesOf = (category: string): readonly string[] =>
  Object.hasOwn(HEARD_SPECIFIC, category) ? HEARD_SPECIFIC[category]! : []

interface Referral {
  category: string
  specific: string
}

export function composeReferral({ category, specific }: Referral): string {
  const [source, detail] = [category.trim(), specific.trim()]
  return source && detail ? `${source} (${detail})` : source
}

export function parseReferral(text: string): Referral {
  const [, category = text, specific = ''] = text.trim().match(/^([^(]*)\((.*)\)$/s) ?? []
  return { category: category.trim(), specific: specific.trim() }
}
