/*
 * Lays out the main window: the sidebar, the current page, and the settings, tour card and
 * announcements beside it. One hook holds which page is open, and the tour may put its own page in
 * front without changing that choice. Pages come from a table of components that load on demand,
 * and the rest are fetched once the window has been up for a while.
 */
import { useEffect } from 'react'
import { useAuth } from '../../api/session/auth'
import { deferred } from '../../components/deferred'
import { useCheckoutWatch } from '../../features/billing/checkout/use-checkout'
import { TOUR_STEP_INDEX } from '../../tour/steps'
import { useTour, useTourAutostart } from '../../tour/store'
import { TOUR_DIM_AREA_ID } from '../../tour/target-rect'
import { ErrorBoundary } from '../error-boundary'
import { OfflineBanner } from '../offline-banner'
import { type ContentKey, tourPageOf, useActivePage } from './active-page'
import { mainNavItems } from './nav-items'
import {
  loadAllPages,
  pages,
  SettingsPage,
  supportForms,
  TourExploreModesScreen,
  TourWidgetCard,
} from './pages'
import { Sidebar } from './sidebar/sidebar'
import { Topbar } from './topbar'

const AnnouncementDialog = deferred(
  async () => (await import('../announcements/announcement-dialog')).AnnouncementDialog,
)

const PRELOAD_AFTER_MS = 2000

export function MainWindow() {
  // Settings opened from the history give active "settings" and content "history", so the history
  // stays drawn while they are open.
  const { active, content, select, closeSettings } = useActivePage()
  const { hasOnboarded } = useAuth()
  const tour = useTour()
  // Undefined unless the tour's current step has a page of its own; the sidebar and the content
  // then fall back to the chosen page.
  const tourPage = tourPageOf(tour)
  useTourAutostart()
  useCheckoutWatch()
  useEffect(() => {
    // The wait keeps these loads out of the window's start, and the cleanup cancels them if it
    // goes before the two seconds are over.
    const timer = setTimeout(() => void loadAllPages(), PRELOAD_AFTER_MS)
    return () => clearTimeout(timer)
  }, [])
  return (
    <div className="drag-area flex h-full">
      <Sidebar items={mainNavItems} activeKey={tourPage ?? active} onSelect={select} />
      <div id={TOUR_DIM_AREA_ID} className="flex min-w-0 flex-1 flex-col">
        <Topbar />
        <main
          tabIndex={-1}
          className="no-drag-area min-h-0 flex-1 overflow-hidden rounded-tl-panel border-t border-l border-line bg-card outline-none"
        >
          <MainContent content={tourPage ?? content} />
        </main>
        <OfflineBanner />
      </div>
      {active === 'settings' && <SettingsPage onClose={closeSettings} supportForms={supportForms} />}
      {tour.isActive && tour.currentStep === TOUR_STEP_INDEX.widget && <TourWidgetCard page={content} />}
      <ErrorBoundary fallback={null}>
        <AnnouncementDialog
          isFirstRun={!hasOnboarded || tour.isActive || tour.startPromptVisible || tour.pickerVisible}
        />
      </ErrorBoundary>
    </div>
  )
}

function MainContent({ content }: { content: ContentKey }) {
  const { isActive, currentStep } = useTour()
  const Page = pages[content]
  // In this step the tour's page is the account page, so that is what Page stands for here.
  if (isActive && currentStep === TOUR_STEP_INDEX.tryWembrix) {
    return <TourExploreModesScreen accountPage={<Page />} />
  }
  return <Page />
}
