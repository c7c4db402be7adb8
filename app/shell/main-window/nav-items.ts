/*
 * Describes the pages that the main navigation knows, with label, icon and place in the sidebar.
 * The record type demands an entry for each key, so a new key without one does not compile.
 */
import { BookA, Flag, History, House, type LucideIcon, Palette, Settings, TrendingUp } from 'lucide-react'
import { MAIN_NAV_KEYS, type MainNavKey } from '../../navigation/navigation'

interface NavEntry {
  label: string
  icon: LucideIcon
  /** The list of the sidebar that the page stands in. A page without one is opened from elsewhere. */
  list: 'upper' | 'lower' | null
}

export interface MainNavItem extends NavEntry {
  key: MainNavKey
}

const entries: Record<MainNavKey, NavEntry> = {
  dashboard: { label: 'Home', icon: House, list: 'upper' },
  styles: { label: 'Styles', icon: Palette, list: 'upper' },
  dictionary: { label: 'Dictionary', icon: BookA, list: 'upper' },
  insights: { label: 'Insights', icon: TrendingUp, list: 'upper' },
  history: { label: 'History', icon: History, list: 'upper' },
  settings: { label: 'Settings', icon: Settings, list: 'lower' },
  'report-issue': { label: 'Report an issue', icon: Flag, list: null },
}

/**
 * The order is that of the key list, not of the entries above. Screen views also take their page
 * label from here.
 */
export const mainNavItems: readonly MainNavItem[] = MAIN_NAV_KEYS.map((key) => ({ key, ...entries[key] }))
