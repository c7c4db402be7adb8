import { BookA, BookOpen, ChevronRight, Globe, LayoutGrid, Palette } from 'lucide-react'
import type { MainNavKey } from '../../navigation/navigation'
import { counted } from './data/figures'
import { IconDisc, type LineIcon, PanelHeader } from './stat-cell'

interface AdaptingPanelProps {
  words: number
  styles: number
  language: string | null
  apps: number
  onNavigate?(page: MainNavKey): void
}

/** What Wembrix has learned of somebody, each with the way to where it is changed. */
export const AdaptingPanel = ({ words, styles, language, apps, onNavigate }: AdaptingPanelProps) => (
  <section className="flex flex-col rounded-card bg-paper p-4">
    <PanelHeader icon={BookOpen}>Wembrix is adapting</PanelHeader>
    <div className="mt-4 flex flex-1 flex-col gap-2">
      <AdaptingItem
        icon={BookA}
        label="Dictionary"
        value={`${counted(words, 'term')} learned`}
        to="dictionary"
        onNavigate={onNavigate}
      />
      <AdaptingItem
        icon={Palette}
        label="Styles"
        value={counted(styles, 'style')}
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
  to?: MainNavKey
}

function AdaptingItem({ icon, label, value, to, onNavigate }: AdaptingItemProps) {
  const look = 'flex min-h-14 flex-1 items-center gap-2.5 rounded-control bg-card px-3 text-left'
  const content = (
    <>
      <IconDisc icon={icon} className="bg-accent-soft/50" />
      <span className="min-w-0 flex-1">
        <span className="block truncate text-caption text-ink-soft">{label}</span>
        <span className="block truncate font-semibold text-ink-strong">{value}</span>
      </span>
    </>
  )
  if (!to || !onNavigate) return <div className={look}>{content}</div>
  return (
    <button
      type="button"
      onClick={() => onNavigate(to)}
      className={`${look} transition-colors hover:bg-accent-soft/40`}
    >
      {content}
      <ChevronRight className="size-4 shrink-0 text-ink-faint" aria-hidden />
    </button>
  )
}
