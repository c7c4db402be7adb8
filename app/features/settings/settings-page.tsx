/*
 * Draws the settings dialog, with the list of sections on the left and the open section on the
 * right. One piece of state, the section's id, decides which row is marked, what is drawn and what
 * analytics hear. It changes by a click on a row or by a request that other code leaves in storage
 * and announces with a window event.
 */
import { useEffect, useState } from 'react'
import { useAnalytics } from '../../analytics/use-analytics'
import { NavItem } from '../../components/nav-item'
import { Dialog } from '../../components/ui/dialog'
import { navigationEventFor, SETTINGS_OPEN_SECTION_KEY, takeRequest } from '../../navigation/navigation'
import { recall } from '../../storage'
import { SectionContent, type SupportForms } from './section-content'
import {
  APP_NAV,
  isSettingsSection,
  type SettingsNavEntry,
  type SettingsSectionId,
  SUPPORT_NAV,
} from './sections'

const SETTINGS_ACTIVE_PILL_ID = 'settings-sidebar-active-pill'

/**
 * A value that names no section becomes null, just like a missing one, so callers have one case to
 * handle.
 */
const asSection = (requested: string | null): SettingsSectionId | null =>
  isSettingsSection(requested) ? requested : null

/** The section that somebody was sent to, or the first one. A request counts once. */
function useRequestedSection() {
  // The request is only read here, and removed in the effect: React may begin to draw a second time, and must still
  // find it.
  const [section, setSection] = useState(() => asSection(recall(SETTINGS_OPEN_SECTION_KEY)) ?? 'permissions')
  // Takes the request away after the first drawing, then listens for later ones while the dialog
  // stays open.
  useEffect(() => {
    const read = () => {
      const requested = asSection(takeRequest(SETTINGS_OPEN_SECTION_KEY))
      // Without a valid request the current section stays, so an event meant for something else in
      // the settings doesn't move anybody.
      if (requested) setSection(requested)
    }
    read()
    // The listener is removed by the same name and function, which is why both are kept in
    // constants.
    const request = navigationEventFor('settings')
    window.addEventListener(request, read)
    return () => window.removeEventListener(request, read)
  }, [])
  return [section, setSection] as const
}

interface SettingsPageProps {
  onClose(): void
  supportForms: SupportForms
}

export function SettingsPage({ onClose, supportForms }: SettingsPageProps) {
  const [section, setSection] = useRequestedSection()
  const { capture } = useAnalytics()
  // Runs for the section shown first and after each change of section. Clicking the row that is
  // already open changes no state and so records no second view.
  useEffect(() => {
    capture('screen_viewed', {
      screen: 'settings',
      screen_type: 'section',
      section,
      tab: 'app',
      surface: 'settings',
    })
  }, [section, capture])

  // Both lists use this one row and the same pill id, and since the ids differ across the lists,
  // one row at most is active.
  const row = ({ id, label, icon }: SettingsNavEntry) => (
    <li key={id}>
      <NavItem
        label={label}
        icon={icon}
        isActive={id === section}
        pillLayoutId={SETTINGS_ACTIVE_PILL_ID}
        onClick={() => setSection(id)}
      />
    </li>
  )
  return (
    <Dialog
      title="Settings"
      hideTitle
      focusSelf
      onClose={onClose}
      className="flex h-[600px] w-[900px] overflow-hidden"
    >
      <nav
        aria-label="Settings sections"
        className="scrollbar-none flex w-[200px] shrink-0 flex-col justify-between gap-4 overflow-y-auto bg-paper p-3"
      >
        <div>
          <p className="px-3 pt-2 pb-3 text-caption font-medium text-ink-soft">App settings</p>
          <ul className="space-y-0.5">{APP_NAV.map(row)}</ul>
        </div>
        <ul className="space-y-0.5 border-t border-line pt-3">{SUPPORT_NAV.map(row)}</ul>
      </nav>
      <section
        key={section}
        aria-label={[...APP_NAV, ...SUPPORT_NAV].find(({ id }) => id === section)!.label}
        // A control that gets the keyboard is scrolled to where no footer covers it.
        className={`flex min-w-0 flex-1 scroll-pb-16 flex-col gap-4 overflow-y-auto px-8 pb-8 ${
          // A form begins with a line that leaves room for the close button.
          section === 'report-issue' || section === 'suggest-feature' ? 'pt-7' : 'pt-14'
        }`}
      >
        <SectionContent section={section} supportForms={supportForms} />
      </section>
    </Dialog>
  )
}
