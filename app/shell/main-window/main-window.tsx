import { Suspense, useEffect } from 'react'
import { useAuth } from '../../api/session/auth'
import { AnnouncementDialog } from '../announcements/announcement-dialog'
import { ErrorBoundary } from '../error-boundary'
import { OfflineBanner } from '../offline-banner'
import { useActivePage } from './active-page'
import { mainNavItems } from './nav-items'
import { loadAllPages, pages, SettingsPage, supportForms } from './pages'
import { Sidebar } from './sidebar/sidebar'
import { Topbar } from './topbar'

const PRELOAD_AFTER_MS = 2000

export function MainWindow() {
  const { active, content, select } = useActivePage()
  const { hasOnboarded } = useAuth()
  const Page = pages[content]
  useEffect(() => {
    const timer = setTimeout(() => void loadAllPages(), PRELOAD_AFTER_MS)
    return () => clearTimeout(timer)
  }, [])
  return (
    <div className="drag-area flex h-full">
      <Sidebar items={mainNavItems} activeKey={active} onSelect={select} />
      <div id="tour-dim-area" className="flex min-w-0 flex-1 flex-col">
        <Topbar />
        <main className="no-drag-area min-h-0 flex-1 overflow-hidden rounded-tl-panel border-t border-l border-line bg-card">
          <Suspense>
            <Page />
          </Suspense>
        </main>
        <OfflineBanner />
      </div>
      <Suspense>
        {active === 'settings' && (
          <SettingsPage onClose={() => select(content)} supportForms={supportForms} />
        )}
      </Suspense>
      <ErrorBoundary fallback={null}>
        <AnnouncementDialog isFirstRun={!hasOnboarded} />
      </ErrorBoundary>
    </div>
  )
}
