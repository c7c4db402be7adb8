import { type ComponentType, lazy } from 'react'
import type { SettingsSectionId } from './sections'

export type SupportFormId = 'report-issue' | 'suggest-feature'
/** The forms by which the makers are told something. They are pages of their own elsewhere. */
export type SupportForms = Record<SupportFormId, ComponentType<{ embedded?: boolean }>>

/** A script of its own, loaded when the section is opened. */
const section = (load: () => Promise<ComponentType>) => lazy(async () => ({ default: await load() }))

const sections: Record<Exclude<SettingsSectionId, SupportFormId>, ComponentType> = {
  permissions: section(async () => (await import('./permissions/permissions-section')).PermissionsSection),
  audio: section(async () => (await import('./audio-input-section')).AudioInputSection),
  'language-tone': section(async () => (await import('./language-and-tone-section')).LanguageAndToneSection),
  shortcuts: section(
    async () => (await import('./shortcuts/keyboard-shortcuts-section')).KeyboardShortcutsSection,
  ),
  widget: section(async () => (await import('./widget/widget-section')).WidgetSection),
  startup: section(async () => (await import('./startup-section')).StartupSection),
  history: section(async () => (await import('./history-sync-section')).HistorySyncSection),
  privacy: section(async () => (await import('./privacy-section')).PrivacySection),
  account: section(async () => (await import('./account/account-section')).AccountSection),
  about: section(async () => (await import('./about/about-section')).AboutSection),
}

interface SectionContentProps {
  section: SettingsSectionId
  supportForms: SupportForms
}

export function SectionContent({ section: id, supportForms }: SectionContentProps) {
  if (id === 'report-issue' || id === 'suggest-feature') {
    const Form = supportForms[id]
    return <Form embedded />
  }
  const Section = sections[id]
  return <Section />
}
