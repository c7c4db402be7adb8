/*
 * Provides the parts from which cards with figures are built: a round icon, a panel heading and a
 * cell with a label, a value and an optional line below. StatCellFrame draws the cell and leaves
 * room for children, and StatCell fills that room with a Sublabel. The Sublabel measures itself
 * and hands its text to the tooltip only while it is cut off.
 */
import type { LucideIcon } from 'lucide-react'
import { type ComponentType, type ReactNode, useLayoutEffect, useRef, useState } from 'react'
import { Tooltip } from '../../components/ui/tooltip'

/**
 * Icons are drawn with nothing but a className, so a hand-made SVG component fits as well as one
 * from lucide-react.
 */
export type LineIcon = LucideIcon | ComponentType<{ className?: string }>

/**
 * A className replaces the default background and is not added to it. The default applies to
 * undefined only, so an empty string would leave the disc without a fill.
 */
export const IconDisc = ({ icon: Icon, className = 'bg-card' }: { icon: LineIcon; className?: string }) => (
  <span
    className={`grid size-8 shrink-0 place-items-center rounded-full text-accent-strong ${className}`}
    aria-hidden
  >
    <Icon className="size-4" />
  </span>
)

export const PanelHeader = ({ icon, children }: { icon: LineIcon; children: ReactNode }) => (
  <header className="flex items-center gap-2.5">
    <IconDisc icon={icon} />
    <h2 className="min-w-0 truncate font-semibold text-ink-strong">{children}</h2>
  </header>
)

interface StatCellFrameProps {
  icon: LineIcon
  label: string
  value: string
  divided?: boolean
  /** Whether the cell stands in a box with an outline, and not on a filled card. */
  outlined?: boolean
  /**
   * Placed directly inside the dl, so it should come down to a dd.
   */
  children?: ReactNode
}

export function StatCellFrame(props: StatCellFrameProps) {
  const { icon, label, value, divided, outlined, children } = props
  // This may be false or undefined, which the template below would write out as a word in the
  // class list; hence the empty string there.
  const divider = divided && `border-l ${outlined ? 'border-line' : 'border-card'}`
  return (
    <dl className={`min-w-0 px-4 ${divider || ''}`}>
      <dt className="flex items-center gap-2 text-caption text-ink-soft">
        <IconDisc icon={icon} className={outlined ? 'bg-accent-soft/50' : undefined} />
        <span className="truncate">{label}</span>
      </dt>
      <dd className="mt-2 text-title font-bold wrap-break-word text-ink-strong tabular-nums in-data-compact:text-lead">
        {value}
      </dd>
      {children}
    </dl>
  )
}

/** Whether the content is wider than its box, now and whenever that changes its size. */
function useIsTruncated() {
  const ref = useRef<HTMLElement>(null)
  const [isTruncated, setTruncated] = useState(false)
  // A layout effect measures before the browser paints, so the first picture already has the right
  // state. It runs once, which requires the ref to be attached on mount.
  useLayoutEffect(() => {
    const box = ref.current
    if (!box) return
    // The scroll width includes the hidden part: 180 px of text in a box of 150 px counts as
    // truncated.
    const measure = () => setTruncated(box.scrollWidth > box.clientWidth)
    measure()
    const observer = new ResizeObserver(measure)
    observer.observe(box)
    return () => observer.disconnect()
  }, [])
  return { ref, isTruncated }
}

export interface StatItem {
  icon: LineIcon
  label: string
  value: string
  sublabel?: string
}

export const StatCell = ({
  sublabel,
  ...frame
}: StatItem & Pick<StatCellFrameProps, 'divided' | 'outlined'>) => (
  <StatCellFrame {...frame}>{sublabel && <Sublabel>{sublabel}</Sublabel>}</StatCellFrame>
)

function Sublabel({ children }: { children: string }) {
  const { ref, isTruncated } = useIsTruncated()
  return (
    <Tooltip text={isTruncated && children} side="top" delay={200}>
      <dd ref={ref} className="mt-0.5 truncate text-caption text-ink-soft">
        {children}
      </dd>
    </Tooltip>
  )
}
