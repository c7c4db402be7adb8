/*
 * Draws the main window's left column and passes a chosen page up through `onSelect`; the row to
 * be marked comes back as `activeKey`, so no selection is kept here. The items are split by their
 * `list` value: 'upper' ones go into the scrolling part, 'lower' ones follow Feedback and the
 * referral row at the bottom. A running tour disables the rows in both places. Feedback leads out
 * of the app to a survey instead of to a page.
 */
import { MessageSquareShare } from 'lucide-react'
import { useAnalytics } from '../../../analytics/use-analytics'
import { useUserProfile } from '../../../api/account/hooks'
import { useConveyor } from '../../../api/conveyor'
import { NavItem } from '../../../components/nav-item'
import { TourProgressCard } from '../../../features/tour/progress-card'
import type { PageKey } from '../../../navigation/navigation'
import { useTour, useTourCardVisible } from '../../../tour/store'
import { FreeCredits } from '../../referral/free-credits'
import { BackendUpdateNudgeButton, UpdateNudgeButton } from '../../updates/nudges'
import type { MainNavItem } from '../nav-items'
import { Logo } from './logo'
import { buildSurveyUrl } from './survey'
import { TalkTimeCard } from './talk-time-card'

/**
 * Upper rows, lower rows, Feedback and the referral row are all given this one id, although they
 * stand in two separate lists. A new row needs the same id to share the pill with them.
 */
const SIDEBAR_ACTIVE_PILL_ID = 'sidebar-active-pill'

interface SidebarProps {
  items: readonly MainNavItem[]
  activeKey: PageKey
  onSelect(key: PageKey): void
}

export function Sidebar({ items, activeKey, onSelect }: SidebarProps) {
  const { data: profile } = useUserProfile()
  const { capture } = useAnalytics()
  const commands = useConveyor('window')

  const isTourActive = useTour().isActive
  const isTourCardVisible = useTourCardVisible()

  // Serves both lists, so a change here shows in both. An item whose `list` is neither 'upper' nor
  // 'lower' passes neither filter and is not drawn.
  const row = ({ key, label, icon }: MainNavItem) => (
    <li key={key}>
      <NavItem
        label={label}
        icon={icon}
        isActive={key === activeKey}
        pillLayoutId={SIDEBAR_ACTIVE_PILL_ID}
        disabled={isTourActive}
        onClick={() => onSelect(key)}
      />
    </li>
  )

  // The click is recorded before the address is opened, so it is counted even if opening fails.
  function openSurvey(): void {
    capture('button_clicked', {
      button_id: 'give_feedback',
      feature: 'feedback',
      surface: 'main_window',
      control_type: 'menu_item',
      action_type: 'external',
      source: 'sidebar',
    })
    // Without `commands` nothing is opened. The profile may still be loading; the survey then
    // opens without a name or an email. The result is not awaited, so the row does not wait for
    // the browser.
    void commands?.webOpenUrl(buildSurveyUrl(profile))
  }

  return (
    <div data-tour-sidebar="" className="flex w-60 shrink-0 flex-col">
      <div className="flex h-12 shrink-0 items-center px-5">
        <Logo />
      </div>
      <div className="scrollbar-none flex min-h-0 flex-1 flex-col justify-between gap-2 overflow-y-auto px-3 pt-2 pb-1 low:gap-0.5 low:pt-0.5">
        <nav aria-label="Sidebar navigation">
          <ul className="space-y-1 low:space-y-0">{items.filter(({ list }) => list === 'upper').map(row)}</ul>
        </nav>
        {isTourCardVisible && <TourProgressCard />}
      </div>
      {/* The window's way to the plan and to more talk time is always in sight, whatever has to scroll above it. */}
      <div className="px-3 pt-2 pb-3 low:pb-2">
        <TalkTimeCard
          firstName={profile?.firstName}
          isAccountOpen={activeKey === 'account'}
          isBesideTour={isTourCardVisible}
          onSelect={onSelect}
        />
      </div>
      <div className="mb-3 flex flex-col gap-2 px-3 empty:hidden">
        <BackendUpdateNudgeButton />
        <UpdateNudgeButton className="w-full" />
      </div>
      <nav
        aria-label="Sidebar secondary navigation"
        className={`px-3 pb-2 ${isTourActive ? 'short:hidden' : ''}`}
      >
        <ul className="space-y-1 low:space-y-0">
          <li>
            <NavItem
              label="Feedback"
              icon={MessageSquareShare}
              pillLayoutId={SIDEBAR_ACTIVE_PILL_ID}
              disabled={isTourActive}
              onClick={openSurvey}
            />
          </li>
          <li className="empty:hidden">
            <FreeCredits pillLayoutId={SIDEBAR_ACTIVE_PILL_ID} disabled={isTourActive} />
          </li>
          {items.filter(({ list }) => list === 'lower').map(row)}
        </ul>
      </nav>
    </div>
  )
}
