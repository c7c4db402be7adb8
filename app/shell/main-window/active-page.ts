import { useEffect, useEffectEvent, useLayoutEffect, useRef, useState } from 'react'
import { useAnalytics } from '../../analytics/use-analytics'
import { useIsWindowVisible } from '../../dictation/window-visibility'
import {
  ACTIVE_NAV_STORAGE_KEY,
  isMainNavKey,
  NAVIGATE_EVENT,
  NAVIGATION_TARGETS,
  navigationEventFor,
  type PageKey,
} from '../../navigation/navigation'
import { recall, remember } from '../../storage'
import { TOUR_STEP_INDEX } from '../../tour/steps'
import { type TourState, useTourStore } from '../../tour/store'
import { isTextInDialog } from '../close-holds'
import { mainNavItems } from './nav-items'

/** Settings that have stood open behind a closed window for so long were forgotten, and are closed. */
const FORGOTTEN_AFTER_MS = 5 * 60_000

export type ContentKey = Exclude<PageKey, 'settings'>

const TOUR_PAGES: Record<number, ContentKey> = {
  [TOUR_STEP_INDEX.styles]: 'styles',
  [TOUR_STEP_INDEX.dictionary]: 'dictionary',
  [TOUR_STEP_INDEX.tryWembrix]: 'account',
}

/** The page that the tour shows in place of any other. Its step about the widget goes on beside whatever is open. */
export const tourPageOf = ({ isActive, currentStep }: TourState): ContentKey | undefined =>
  isActive ? TOUR_PAGES[currentStep] : undefined

interface ActivePage {
  active: PageKey
  /** The page that is shown, or that lies under the settings. */
  content: ContentKey
}

function restorePage(): ActivePage {
  const stored = recall(ACTIVE_NAV_STORAGE_KEY)
  const active = isMainNavKey(stored) ? stored : 'dashboard'
  return { active, content: active === 'settings' ? 'dashboard' : active }
}

export function useActivePage() {
  const [page, setPage] = useState(restorePage)
  const [show] = useState(() => (key: PageKey) => {
    setPage(({ content }) => ({ active: key, content: key === 'settings' ? content : key }))
  })
  const [select] = useState(() => (key: PageKey) => {
    if (key !== 'settings' && tourPageOf(useTourStore.get())) useTourStore.setAside()
    show(key)
  })
  const closeSettings = () => show(page.content)

  useEffect(() => remember(ACTIVE_NAV_STORAGE_KEY, page.active), [page.active])
  useKeyboardOnNewPage(page.content)
  useNavigationRequests(select)
  useEndOfForgottenSettings(page.active, closeSettings)
  useScreenViews(page.active)
  return { ...page, select, closeSettings }
}

/**
 * Moves the keyboard to a new page. When the button that led there went with the old page, the keyboard would go on at
 * the window's top.
 */
function useKeyboardOnNewPage(content: ContentKey): void {
  const last = useRef(content)
  useLayoutEffect(() => {
    if (last.current !== content && document.activeElement === document.body) {
      document.querySelector('main')?.focus()
    }
    last.current = content
  }, [content])
}

/**
 * Closes forgotten settings: an open dialog keeps the closed window in memory, which is most of what the application
 * takes.
 */
function useEndOfForgottenSettings(active: PageKey, closeSettings: () => void): void {
  const isForgotten = !useIsWindowVisible() && active === 'settings'
  const close = useEffectEvent(() => {
    if (!isTextInDialog()) closeSettings()
  })
  useEffect(() => {
    if (!isForgotten) return
    const timer = setTimeout(() => close(), FORGOTTEN_AFTER_MS)
    return () => clearTimeout(timer)
  }, [isForgotten])
}

function useNavigationRequests(select: (key: PageKey) => void): void {
  useEffect(() => {
    const listeners: [string, (event: Event) => void][] = [
      ...NAVIGATION_TARGETS.map((target): [string, () => void] => [
        navigationEventFor(target),
        () => select(target),
      ]),
      [
        NAVIGATE_EVENT,
        (event) => {
          const { detail } = event as CustomEvent<unknown>
          if (isMainNavKey(detail)) select(detail)
        },
      ],
    ]
    for (const [name, listener] of listeners) window.addEventListener(name, listener)
    return () => {
      for (const [name, listener] of listeners) window.removeEventListener(name, listener)
    }
  }, [select])
}

function useScreenViews(key: PageKey): void {
  const { capture, register } = useAnalytics()
  useEffect(() => {
    const path = `/${key}`
    const route = {
      route_name: key,
      page_key: key,
      page_label: mainNavItems.find((item) => item.key === key)?.label ?? key,
      $pathname: path,
      $current_url: `app://wembrix${path}`,
      $host: 'wembrix',
    }
    register(route)
    capture('screen_viewed', { screen: key, screen_type: 'page', surface: 'main_window', ...route })
  }, [key, capture, register])
}
