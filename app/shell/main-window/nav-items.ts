import { BookA, Flag, History, House, type LucideIcon, Palette, Settings, TrendingUp } from 'lucide-react'
import type { MainNavKey } from '../../navigation/navigation'

export interface MainNavItem {
  key: MainNavKey
  label: string
  icon: LucideIcon
}

export const mainNavItems: readonly MainNavItem[] = [
  { key: 'dashboard', label: 'Home', icon: House },
  { key: 'styles', label: 'Styles', icon: Palette },
  { key: 'dictionary', label: 'Dictionary', icon: BookA },
  { key: 'insights', label: 'Insights', icon: TrendingUp },
  { key: 'history', label: 'History', icon: History },
  { key: 'settings', label: 'Settings', icon: Settings },
  { key: 'report-issue', label: 'Report an issue', icon: Flag },
]
