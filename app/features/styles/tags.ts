// What a style is filed under. Every style has exactly one tag: it decides its badge and where the filter finds it.

import { colors } from '../../../shared/design/tokens'
import type { ToneWithApps } from '../../../shared/tones/catalogue'
import type { LibraryTone, ToneCategory } from '../../api/tones/client'

/** The categories of templates, in the order in which the filter offers them. */
export const TEMPLATE_CATEGORY_LABELS = {
  all: 'All',
  email: 'Email',
  messaging: 'Messaging',
  documents: 'Documents',
  leadership: 'Leadership',
  management: 'Management',
  persuasion: 'Persuasion',
  documentation: 'Documentation',
  urgent: 'Urgent',
  creative: 'Creative',
  technical: 'Technical',
} as const
export const TEMPLATE_CATEGORIES = Object.keys(
  TEMPLATE_CATEGORY_LABELS,
) as (keyof typeof TEMPLATE_CATEGORY_LABELS)[]

/** Shows every style; no style is filed under it. */
export const TONE_TAG_ALL = 'all'
const TONE_TAG_DEFAULT = 'default'
const TONE_TAG_CUSTOM = 'custom'

interface TagStyle {
  background: string
  color: string
}

export interface TagBadge {
  label: string
  style: TagStyle
}

const TAG_BADGE_TEXT_COLOR = colors.ink
const TAG_BADGE_FALLBACK_COLOR = colors.basic
const DEFAULT_TAG_STYLE: TagStyle = { background: colors.basic, color: colors.ink }
const CUSTOM_TAG_STYLE: TagStyle = { background: '#DCDAD2', color: '#4F5E6D' }

type Tagged = Pick<ToneWithApps, 'source' | 'tag' | 'templateId'>
/** Tags of templates by their ids. */
export type TagIndex = ReadonlyMap<string, string>
/** Colours of categories by their tags. */
type ColorIndex = ReadonlyMap<string, string>

/**
 * Makes a tag of a category's name: its first word in small letters, so that "Email drafts" is filed under "email".
 */
export const normalizeTag = (tag: string | null | undefined): string | null =>
  tag?.trim().split(/\s/)[0]?.toLowerCase() || null

export const capitalize = (text: string): string => text.charAt(0).toUpperCase() + text.slice(1)

export function buildLibraryTagIndex(templates: readonly LibraryTone[]): TagIndex {
  const index = new Map<string, string>()
  for (const { templateId, tag } of templates) {
    const known = normalizeTag(tag)
    if (templateId && known) index.set(templateId, known)
  }
  return index
}

export function buildCategoryColorIndex(categories: readonly ToneCategory[]): ColorIndex {
  const index = new Map<string, string>()
  for (const { label, colorCode } of categories) {
    const tag = normalizeTag(label)
    if (tag && colorCode) index.set(tag, colorCode)
  }
  return index
}

export function resolveToneTagKey({ source, tag, templateId }: Tagged, tags: TagIndex): string {
  if (source === 'system') return TONE_TAG_DEFAULT
  return normalizeTag(tag) ?? tags.get(templateId ?? '') ?? TONE_TAG_CUSTOM
}

const ownLabels: Record<string, string> = {
  ...TEMPLATE_CATEGORY_LABELS,
  [TONE_TAG_DEFAULT]: 'Default',
  [TONE_TAG_CUSTOM]: 'Custom',
}
const toneTagLabel = (key: string): string => ownLabels[key] ?? capitalize(key)

export const getTagBadgeStyle = (key: string, colors: ColorIndex): TagStyle => ({
  background: colors.get(key) ?? TAG_BADGE_FALLBACK_COLOR,
  color: TAG_BADGE_TEXT_COLOR,
})

export function resolveToneBadge(tone: Tagged, tags: TagIndex, colors: ColorIndex): TagBadge {
  const key = resolveToneTagKey(tone, tags)
  if (key === TONE_TAG_DEFAULT) return { label: 'Default', style: DEFAULT_TAG_STYLE }
  if (key === TONE_TAG_CUSTOM) return { label: 'Custom', style: CUSTOM_TAG_STYLE }
  return { label: capitalize(key), style: getTagBadgeStyle(key, colors) }
}

/** The choices of the filter: the categories by name, then the styles that belong to none. */
export function buildToneTagOptions(tones: readonly Tagged[], tags: TagIndex) {
  const present = new Set(tones.map((tone) => resolveToneTagKey(tone, tags)))
  const last = [TONE_TAG_CUSTOM, TONE_TAG_DEFAULT].filter((key) => present.delete(key))
  const categories = [...present].sort((a, b) => a.localeCompare(b))
  return [
    { value: TONE_TAG_ALL, label: 'All styles' },
    ...[...categories, ...last].map((value) => ({ value, label: toneTagLabel(value) })),
  ]
}
