/*
 * Shows how many fixes were made this month, as one sum with its two parts below. The info button
 * opens a tooltip that lists the first few fillers and dictionary entries with their counts. Both
 * views draw on the same `fixes` object, which must be loaded before the cell is drawn.
 */
import { Info, Sparkles } from 'lucide-react'
import type { ReactNode } from 'react'
import { Tooltip } from '../../components/ui/tooltip'
import type { FixesInsights } from './data/answers'
import { counted, formatCount } from './data/figures'
import { StatCellFrame } from './stat-cell'

/**
 * Limits each list in the tooltip. The totals in the cell come from the answer itself and are not
 * affected.
 */
const FIXES_TOP_N = 3

export function FixesStatCell({ fixes }: { fixes: FixesInsights }) {
  const { fillerWords, dictionaryFixes } = fixes
  return (
    <StatCellFrame
      divided
      icon={Sparkles}
      label="Fixes this month"
      value={formatCount(fillerWords.total + dictionaryFixes.total)}
    >
      <dd className="mt-0.5 flex items-center gap-0.5 text-caption text-ink-soft">
        <span className="truncate">
          {counted(fillerWords.total, 'filler', 'fillers', formatCount)} ·{' '}
          {formatCount(dictionaryFixes.total)} dictionary
        </span>
        <Tooltip text={<FixesDetails fixes={fixes} />} side="top" delay={200}>
          <button
            type="button"
            aria-label="What fixes this month covers"
            className="grid -my-1 size-6 shrink-0 place-items-center rounded-full text-ink-soft hover:text-ink"
          >
            <Info className="size-3.5" aria-hidden />
          </button>
        </Tooltip>
      </dd>
    </StatCellFrame>
  )
}

/**
 * Takes the entries in the order they arrive, without sorting. The note about the star looks only
 * at the fillers listed, so an ambiguous one in fourth place does not bring it up. Words serve as
 * keys and must not repeat within a list.
 */
function FixesDetails({ fixes: { fillerWords, dictionaryFixes } }: { fixes: FixesInsights }) {
  const fillers = fillerWords.top.slice(0, FIXES_TOP_N)
  const replaced = dictionaryFixes.top.slice(0, FIXES_TOP_N)
  return (
    <div className="max-w-60 min-w-44 py-1 font-normal">
      <p className="font-bold">Fillers cut</p>
      {fillers.length === 0 && <p className="opacity-75">None detected yet</p>}
      {fillers.map(({ word, ambiguous, count }) => (
        <FixesDetailRow key={word} count={count}>
          {word}
          {ambiguous && '*'}
        </FixesDetailRow>
      ))}
      <p className="mt-2.5 font-bold">Dictionary fixes</p>
      {replaced.length === 0 && <p className="opacity-75">No dictionary entries used yet</p>}
      {replaced.map(({ from, to, count }) => (
        <FixesDetailRow key={`${from} ${to}`} count={count}>
          {from} → {to}
        </FixesDetailRow>
      ))}
      {fillers.some(({ ambiguous }) => ambiguous) && (
        <p className="mt-2.5 opacity-75">* sometimes a real word</p>
      )}
    </div>
  )
}

/**
 * The text can shrink and is cut off when too long, which keeps the count in view.
 */
const FixesDetailRow = ({ count, children }: { count: number; children: ReactNode }) => (
  <p className="mt-0.5 flex justify-between gap-4">
    <span className="min-w-0 truncate">{children}</span>
    <span className="tabular-nums">×{count}</span>
  </p>
)
