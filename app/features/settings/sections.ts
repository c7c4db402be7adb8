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

export const SETTINGS_SECTION_VALUES = [
  'permissions',
  'audio',
  'language-tone',
  'shortcuts',
  'widget',
  'startup',
  'history',
  'privacy',
  'account',
  'report-issue',
  'suggest-feature',
  'about',
] as const
export type SettingsSectionId = (typeof SETTINGS_SECTION_VALUES)[number]

export const isSettingsSection = (value: unknown): value is SettingsSectionId =>
  SETTINGS_SECTION_VALUES.includes(value as SettingsSectionId)

export interface SettingsNavEntry {
  id: SettingsSectionId
  label: string
  icon: LucideIcon
}

export const APP_NAV: SettingsNavEntry[] = [
  { id: 'permissions', label: 'Permissions', icon: Shield },
  { id: 'audio', label: 'Audio input', icon: Mic },
  { id: 'language-tone', label: 'Language & style', icon: Globe },
  { id: 'shortcuts', label: 'Shortcuts', icon: Keyboard },
  { id: 'widget', label: 'Widget', icon: LayoutDashboard },
  { id: 'startup', label: 'Startup', icon: Power },
  { id: 'history', label: 'History', icon: History },
  { id: 'privacy', label: 'Privacy', icon: Lock },
  { id: 'account', label: 'Account', icon: User },
]

export const SUPPORT_NAV: SettingsNavEntry[] = [
  { id: 'report-issue', label: 'Report an issue', icon: Flag },
  { id: 'suggest-feature', label: 'Suggest a feature', icon: Lightbulb },
  { id: 'about', label: 'About', icon: Info },
]
