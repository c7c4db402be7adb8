/*
 * Draws how dictation is spread over categories, as bars with the largest share on top, and the
 * most used app below them if there is one. DesktopUsageCard sorts the rows and derives a delay
 * from each row's place, so that they arrive one after another. UsageRow draws the bar and the
 * percentage and uses the same details for the tooltip and for screen readers.
 */
import {
  ChartColumn,
  ListChecks,
  type LucideIcon,
  Mail,
  MessageCircleMore,
  MessageSquareMore,
  NotepadText,
  Shapes,
  Sparkles,
} from 'lucide-react'
import { Tooltip } from '../../components/ui/tooltip'
import type { DayTopApp, UsageCategory } from './data/answers'
import { counted, formatCount } from './data/figures'
import { MostUsedAppRow } from './most-used-app'
import { PanelHeader } from './stat-cell'

/**
 * The keys are plain strings, so a category that is not listed here still compiles; UsageRow then
 * falls back to Shapes.
 */
const USAGE_ICONS: Record<string, LucideIcon> = {
  ai_prompts: Sparkles,
  other_tasks: ListChecks,
  documents: NotepadText,
  work_messages: MessageSquareMore,
  emails: Mail,
  personal_messages: MessageCircleMore,
}
/**
 * Multiplied by the index: the first row starts at once, the third after 140 ms.
 */
const ROW_DELAY_MS = 70

interface DesktopUsageCardProps {
  categories: UsageCategory[]
  mostUsedApp: DayTopApp | null
}

export function DesktopUsageCard({ categories, mostUsedApp }: DesktopUsageCardProps) {
  // Sorting a copy leaves the caller's array as it was. Equal shares give a difference of 0, so
  // the count decides: 20% with 9 dictations stands above 20% with 4.
  const rows = categories.toSorted((a, b) => b.percent - a.percent || b.count - a.count)
  return (
    <section className="flex flex-col rounded-card bg-paper p-4">
      <PanelHeader icon={ChartColumn}>Usage breakdown</PanelHeader>
      <ul className="mt-4 flex flex-1 flex-col justify-around gap-2.5">
        {rows.map((category, index) => (
          <UsageRow key={category.key} category={category} delay={index * ROW_DELAY_MS} />
        ))}
      </ul>
      {mostUsedApp && <MostUsedAppRow app={mostUsedApp} />}
    </section>
  )
}

/**
 * Shared by bar and percentage so that both move alike. People who ask for reduced motion see the
 * final state at once.
 */
const arriving = 'transition duration-500 ease-settle motion-reduce:transition-none'

function UsageRow({ category, delay }: { category: UsageCategory; delay: number }) {
  const { key, label, percent, count, words } = category
  const Icon = USAGE_ICONS[key] ?? Shapes
  // Both figures have to be zero. A category with some words but a share of 0% keeps a bar, which
  // its minimum width makes visible.
  const isEmpty = count === 0 && words === 0
  const transitionDelay = `${delay}ms`
  const details = `${counted(words, 'word', 'words', formatCount)} · ${counted(count, 'dictation')}`
  return (
    <Tooltip text={details} side="top" delay={150}>
      <li className="flex items-center gap-2.5 text-caption">
        <Icon className={`size-4 shrink-0 text-accent-strong ${isEmpty ? 'opacity-35' : ''}`} aria-hidden />
        <span className="w-28 shrink-0 truncate text-ink">{label}</span>
        <span className="h-2 min-w-0 flex-1 rounded-pill bg-card">
          {!isEmpty && (
            <span
              className={`block h-full min-w-1.5 origin-left rounded-pill bg-accent starting:scale-x-0 ${arriving}`}
              style={{ width: `${percent}%`, transitionDelay }}
            />
          )}
        </span>
        <span
          className={`w-9 text-right font-medium text-ink-strong tabular-nums starting:-translate-x-2 starting:opacity-0 ${arriving}`}
          style={{ transitionDelay }}
        >
          {percent}%
        </span>
        <span className="sr-only">{details}</span>
      </li>
    </Tooltip>
  )
}
