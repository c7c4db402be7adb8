/*
 * Sums up in four boxes what is set up or learned for somebody: dictionary, styles, output
 * language and apps. The panel turns each raw value into a short text, and the item below draws
 * it, either as a button that leads to a page or as a plain box. It fetches nothing and holds no
 * state; the parent passes the figures and does the navigation.
 */
import { BookA, BookOpen, ChevronRight, Globe, LayoutGrid, Palette } from 'lucide-react'
import type { MainNavKey } from '../../navigation/navigation'
import { counted } from './data/figures'
import { IconDisc, type LineIcon, PanelHeader } from './stat-cell'

interface AdaptingPanelProps {
  /** How many words the dictionary has; absent while that can't be told, which is not the same as none. */
  words: number | undefined
  /**
   * Undefined means not known and shows as a dash; 0 shows as "0 styles".
   */
  styles: number | undefined
  /**
   * Null and an empty string both show as "Not set".
   */
  language: string | null
  apps: number
  /**
   * Without it no box is a button, and the panel just shows the figures.
   */
  onNavigate?(page: MainNavKey): void
}

const UNKNOWN = '—'

/** Shows what Wembrix has learned of somebody, each with the way to where it is changed. */
export const AdaptingPanel = ({ words, styles, language, apps, onNavigate }: AdaptingPanelProps) => (
  <section className="flex flex-col rounded-card bg-paper px-3.5 py-4">
    <PanelHeader icon={BookOpen}>Wembrix is adapting</PanelHeader>
    <div className="mt-4 grid flex-1 grid-cols-2 gap-2 lg:grid-cols-1">
      <AdaptingItem
        icon={BookA}
        label="Dictionary"
        value={words === undefined ? UNKNOWN : `${counted(words, 'term')} learned`}
        to="dictionary"
        onNavigate={onNavigate}
      />
      <AdaptingItem
        icon={Palette}
        label="Styles"
        value={styles === undefined ? UNKNOWN : counted(styles, 'style')}
        to="styles"
        onNavigate={onNavigate}
      />
      <AdaptingItem
        icon={Globe}
        label="Output language"
        value={language || 'Not set'}
        to="settings"
        onNavigate={onNavigate}
      />
      <AdaptingItem icon={LayoutGrid} label="Apps" value={counted(apps, 'app')} />
    </div>
  </section>
)

interface AdaptingItemProps extends Pick<AdaptingPanelProps, 'onNavigate'> {
  icon: LineIcon
  label: string
  value: string
  /**
   * The page that the box leads to. Apps has none, so it stays a plain box even when onNavigate is
   * given.
   */
  to?: MainNavKey
}

function AdaptingItem({ icon, label, value, to, onNavigate }: AdaptingItemProps) {
  const look = 'flex min-h-14 items-center gap-2 rounded-control bg-card px-2.5 text-left'
  // A page and a way to go there are both needed. The same condition decides on the arrow and on
  // the element, so an arrow doesn't appear on a box that can't be clicked.
  const leads = to && onNavigate
  const content = (
    <>
      <IconDisc icon={icon} className="bg-accent-soft/50" />
      <span className="min-w-0 flex-1">
        <span className="flex items-center text-caption text-ink-soft">
          <span className="min-w-0 flex-1 truncate">{label}</span>
          {leads && <ChevronRight className="-mr-1 size-3.5 shrink-0 text-ink-soft" aria-hidden />}
        </span>
        <span className="block truncate font-semibold tracking-[-0.01em] text-ink-strong">{value}</span>
      </span>
    </>
  )
  // Returning a div here keeps boxes that lead nowhere out of the tab order. Past this line both
  // `to` and `onNavigate` are known to be set.
  if (!leads) return <div className={look}>{content}</div>
  return (
    <button
      type="button"
      onClick={() => onNavigate(to)}
      className={`${look} transition-colors hover:bg-accent-soft/40`}
    >
      {content}
    </button>
  )
}
