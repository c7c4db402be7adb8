// Every way to ask the main window for a page, a dialog or a tab. A request that has more to say than the page
// writes one of the keys first; the page that opens reads it once and removes it.

import { forget, recall } from '../storage'

/** The pages that can be asked for by their key, in the order of the sidebar. */
export const MAIN_NAV_KEYS = [
  'dashboard',
  'styles',
  'dictionary',
  'insights',
  'history',
  'settings',
  'report-issue',
] as const
export type MainNavKey = (typeof MAIN_NAV_KEYS)[number]
/** The account page has no entry in the sidebar: only its own request and the talk-time card lead there. */
export type PageKey = MainNavKey | 'account'

export const isMainNavKey = (value: unknown): value is MainNavKey =>
  MAIN_NAV_KEYS.includes(value as MainNavKey)

export const ACTIVE_NAV_STORAGE_KEY = 'wembrix.mainWindow.activeNav'

export const NAVIGATE_EVENT = 'wembrix:navigate'
export const OPEN_FREE_CREDITS_MODAL_EVENT = 'wembrix:open-free-credits'
export const OPEN_ACCOUNT_PLAN_EVENT = 'account:open-plan'
export const ACCOUNT_TAB_CHANGED_EVENT = 'account:tab-changed'

export const SETTINGS_OPEN_SECTION_KEY = 'settings:open-section'
export const SETTINGS_WIDGET_HIGHLIGHT_KEY = 'settings:widget-highlight'
export const ACCOUNT_OPEN_TAB_KEY = 'account:open-tab'
/** Holds "1" for a styles page that opens with its create dialog. */
export const STYLES_OPEN_CREATE_KEY = 'styles:open-create'

export const NAVIGATION_TARGETS = ['settings', 'history', 'styles', 'dictionary', 'account'] as const
type NavigationTarget = (typeof NAVIGATION_TARGETS)[number]
export const navigationEventFor = (target: NavigationTarget): string => `wembrix:navigate-${target}`

export function navigateTo(key: MainNavKey): void {
  window.dispatchEvent(new CustomEvent(NAVIGATE_EVENT, { detail: key }))
}

export function openFreeCreditsModal(): void {
  window.dispatchEvent(new CustomEvent(OPEN_FREE_CREDITS_MODAL_EVENT))
}

/** Gives what a page was asked for when it opens, once. */
export function takeRequest(key: string): string | null {
  const value = recall(key)
  forget(key)
  return value
}
