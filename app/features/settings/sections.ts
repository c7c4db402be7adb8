/*
 * Holds the settings sections in the order in which the sidebar shows them, in two groups. The ids
 * in these lists are the source of the section type and of the check for unknown values, so a new
 * entry extends both.
 */
import {
  Flag,
  Globe,
  History,
  Info,
  Keyboard,
  LayoutDashboard,
  Lightbulb,
  Lock,
  type LucideIcon,
  Mic,
  Power,
  Shield,
  User,
} from 'lucide-react'

export interface SettingsNavEntry<Id extends string = SettingsSectionId> {
  id: Id
  label: string
  icon: LucideIcon
}

/**
 * The entries are checked with plain string ids, because the default id type is itself derived
 * from these lists and would refer back to itself. Thanks to 'as const' the literal ids survive.
 */
export const APP_NAV = [
  { id: 'permissions', label: 'Permissions', icon: Shield },
  { id: 'audio', label: 'Audio input', icon: Mic },
  { id: 'language-tone', label: 'Language & style', icon: Globe },
  { id: 'shortcuts', label: 'Shortcuts', icon: Keyboard },
  { id: 'widget', label: 'Widget', icon: LayoutDashboard },
  { id: 'startup', label: 'Startup', icon: Power },
  { id: 'history', label: 'History', icon: History },
  { id: 'privacy', label: 'Privacy', icon: Lock },
  { id: 'account', label: 'Account', icon: User },
] as const satisfies SettingsNavEntry<string>[]

export const SUPPORT_NAV = [
  { id: 'report-issue', label: 'Report an issue', icon: Flag },
  { id: 'suggest-feature', label: 'Suggest a feature', icon: Lightbulb },
  { id: 'about', label: 'About', icon: Info },
] as const satisfies SettingsNavEntry<string>[]

const SETTINGS_SECTION_VALUES = [...APP_NAV, ...SUPPORT_NAV].map(({ id }) => id)
export type SettingsSectionId = (typeof SETTINGS_SECTION_VALUES)[number]

export const isSettingsSection = (value: unknown): value is SettingsSectionId =>
  SETTINGS_SECTION_VALUES.includes(value as SettingsSectionId)
