import type { ComponentType } from 'react'
import { deferred } from '../../components/deferred'
import type { SettingsSectionId } from './sections'

type SupportFormId = 'report-issue' | 'suggest-feature'
/**
 * The forms by which people tell the makers something. Elsewhere they are pages of their own, so the shell hands them
 * in.
 */
export type SupportForms = Record<SupportFormId, ComponentType<{ embedded?: boolean }>>

/** Each section is a script of its own, which is loaded when the section is opened. */
const sections: Record<Exclude<SettingsSectionId, SupportFormId>, ComponentType> = {
  permissions: deferred(async () => (await import('./permissions/permissions-section')).PermissionsSection),
  audio: deferred(async () => (await import('./audio-input-section')).AudioInputSection),
  'language-tone': deferred(async () => (await import('./language-and-tone-section')).LanguageAndToneSection),
  shortcuts: deferred(async () => (await import('./keyboard-shortcuts-section')).KeyboardShortcutsSection),
  widget: deferred(async () => (await import('./widget/widget-section')).WidgetSection),
  startup: deferred(async () => (await import('./startup-section')).StartupSection),
  history: deferred(async () => (await import('./history-sync-section')).HistorySyncSection),
  privacy: deferred(async () => (await import('./privacy-section')).PrivacySection),
  account: deferred(async () => (await import('./account/account-section')).AccountSection),
  about: deferred(async () => (await import('./about/about-section')).AboutSection),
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
