import { type ComponentType, lazy } from 'react'
import type { ContentKey } from './active-page'

const loaders: (() => Promise<unknown>)[] = []

/** For what is there already: after a real promise, however short, React lets a third of a second pass. */
// biome-ignore lint/suspicious/noThenProperty: React asks for a promise.
const settled = <T,>(value: T) => ({ then: (use: (value: T) => void) => use(value) }) as Promise<T>

/** Each page is a script of its own, loaded when somebody opens it or when the window has nothing else to do. */
function page<Props>(load: () => Promise<ComponentType<Props>>): ComponentType<Props> {
  let loaded: { default: ComponentType<Props> } | undefined
  const loadOnce = async () => {
    loaded ??= { default: await load() }
    return loaded
  }
  loaders.push(loadOnce)
  return lazy(() => (loaded ? settled(loaded) : loadOnce()))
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

/** So that the next click shows its page at once. */
export async function loadAllPages(): Promise<void> {
  for (const load of loaders) await load().catch(() => {})
}
