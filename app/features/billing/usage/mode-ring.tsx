/*
 * Draws a ring of two arcs in SVG with the total in its middle. Each arc is a circle with one dash
 * as long as its share, over a grey circle that shows alone when there are no words.
 */
import { colors } from '../../../../shared/design/tokens'

/**
 * With a stroke of 14, the ring reaches 42 + 7 = 49 from the centre and just fits the view box of
 * 100.
 */
const RADIUS = 42
const ROUND = 2 * Math.PI * RADIUS

/** Shows how the words of this week were spread over Basic and Pro. */
export function ModeRing({
  basicWords,
  proWords,
  total,
}: {
  basicWords: number
  proWords: number
  total: string
}) {
  const words = basicWords + proWords
  // For 300 Basic and 100 Pro words, Basic takes 197.9 of the 263.9 round, and Pro the other 66.0,
  // shifted to start where Basic ends.
  const basicArc = words === 0 ? 0 : (ROUND * basicWords) / words
  const circle = { cx: 50, cy: 50, r: RADIUS, fill: 'none', strokeWidth: 14 }
  return (
    <div className="relative grid size-36 shrink-0 place-items-center">
      <svg viewBox="0 0 100 100" className="absolute inset-0 -rotate-90" aria-hidden>
        <circle {...circle} stroke={colors.lineStrong} />
        <circle {...circle} stroke={colors.accent} strokeDasharray={`${basicArc} ${ROUND}`} />
        {proWords > 0 && (
          <circle
            {...circle}
            stroke={colors.pro}
            strokeDasharray={`${ROUND - basicArc} ${ROUND}`}
            strokeDashoffset={-basicArc}
          />
        )}
      </svg>
      <p className="relative max-w-20 text-center">
        <b className="block font-semibold text-ink-strong">{total}</b>
        <span className="text-caption text-ink-soft">Talk time</span>
      </p>
    </div>
  )
}
