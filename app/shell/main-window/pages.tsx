import type { ComponentType } from 'react'
import { deferred } from '../../components/deferred'
import { Dialog } from '../../components/ui/dialog'
import type { ContentKey } from './active-page'

const loaders: (() => Promise<void>)[] = []

/** Each page is a script of its own, loaded when somebody opens it or when the window has nothing else to do. */
function page<Props extends object>(load: () => Promise<ComponentType<Props>>): ComponentType<Props> {
  const component = deferred(load)
  loaders.push(component.load)
  return component
}

export const supportForms = {
  'report-issue': page(
    async () => (await import('../../features/support/report-issue-page')).ReportIssuePage,
  ),
  'suggest-feature': page(
    async () => (await import('../../features/support/suggest-feature-page')).SuggestFeaturePage,
  ),
}

export const pages: Record<ContentKey, ComponentType> = {
  dashboard: page(async () => (await import('../../features/home/dashboard-page')).DashboardPage),
  styles: page(async () => (await import('../../features/styles/styles-page')).StylesPage),
  dictionary: page(async () => (await import('../../features/dictionary/dictionary-page')).DictionaryPage),
  history: page(async () => (await import('../../features/history/history-page')).HistoryPage),
  insights: page(async () => (await import('../../features/insights/insights-page')).InsightsPage),
  account: page(async () => (await import('../../features/billing/my-account-page')).MyAccountPage),
  'report-issue': supportForms['report-issue'],
}
export const SettingsPage = page(
  async () => (await import('../../features/settings/settings-page')).SettingsPage,
)

export const TourWidgetCard = page(
  async () => (await import('../../features/tour/widget-card')).TourWidgetCard,
)
export const TourExploreModesScreen = page(
  async () => (await import('../../features/tour/modes-screen')).TourExploreModesScreen,
)

/** Loads the scripts of all pages, so that the next click shows its page or its dialog at once. */
export async function loadAllPages(): Promise<void> {
  for (const load of [...loaders, Dialog.load]) await load().catch(() => {})
}
