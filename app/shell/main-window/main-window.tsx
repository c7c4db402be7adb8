import { MyAccountPage } from '../../features/billing/my-account-page'
import { DictionaryPage } from '../../features/dictionary/dictionary-page'
import { HistoryPage } from '../../features/history/history-page'
import { DashboardPage } from '../../features/home/dashboard-page'
import { InsightsPage } from '../../features/insights/insights-page'
import { SettingsPage } from '../../features/settings/settings-page'
import { StylesPage } from '../../features/styles/styles-page'
import { ReportIssuePage } from '../../features/support/report-issue-page'
import { OfflineBanner } from '../offline-banner'
import { type ContentKey, useActivePage } from './active-page'
import { mainNavItems } from './nav-items'
import { Sidebar } from './sidebar/sidebar'
import { Topbar } from './topbar'

const pages: Record<ContentKey, () => React.ReactNode> = {
  dashboard: DashboardPage,
  styles: StylesPage,
  dictionary: DictionaryPage,
  history: HistoryPage,
  insights: InsightsPage,
  account: MyAccountPage,
  'report-issue': ReportIssuePage,
}

export function MainWindow() {
  const { active, content, select } = useActivePage()
  const Page = pages[content]
  return (
    <div className="drag-area flex h-full">
      <Sidebar items={mainNavItems} activeKey={active} onSelect={select} />
      <div id="tour-dim-area" className="flex min-w-0 flex-1 flex-col">
        <Topbar />
        <main className="no-drag-area min-h-0 flex-1 overflow-hidden rounded-tl-panel border-t border-l border-line bg-card">
          <Page />
        </main>
        <OfflineBanner />
      </div>
      {active === 'settings' && <SettingsPage onClose={() => select(content)} />}
    </div>
  )
}
